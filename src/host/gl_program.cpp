/*
 * Builds GL programs from shader bodies and carries uniform values to them. `compile` puts the
 * host's prelude before the source, links both stages and has `listUniforms` record what a caller
 * may set. `Shader::send` only stores a value in that record, after flushing quads that wait for
 * the same program; `Program::apply` passes it to GL while the program is in use. Unit 0 stays
 * with the drawn image, and sampler uniforms take units from 1 up. A program is deleted through
 * `forget`, so that the key keeps no pointer to it.
 */
#include "host/gl.hpp"

namespace host {
namespace {

// host[0]: transform; host[1]: its offset, then what turns a row of the target into one from its top; host[2]: colour.
constexpr std::string_view COMMON = R"(#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
#define HOSTKIT_HIGHP_OR_MEDIUMP highp
uniform vec4 host[3];
)";

constexpr std::string_view VERTEX = R"(#define VERTEX
layout(location = 0) in vec4 hostPosition;
layout(location = 1) in vec2 hostTexel;
layout(location = 2) in vec4 hostTint;
out vec2 hostUv;
out vec4 hostColor;
vec4 position(vec4 clip, vec4 vertex);
void main() {
  hostUv = hostTexel;
  hostColor = hostTint * host[2];
  gl_Position = position(vec4(mat2(host[0].xy, host[0].zw) * hostPosition.xy + host[1].xy, 0.0, 1.0), hostPosition);
}
#line 1
)";
constexpr std::string_view PLAIN_POSITION = "vec4 position(vec4 clip, vec4 vertex) { return clip; }\n";

// gl_FragCoord counts rows from the bottom. With host[1].z = 600 and host[1].w = -1, for example,
// a row at 599.5 becomes 0.5, the topmost.
constexpr std::string_view PIXEL = R"(uniform sampler2D hostImage;
in vec2 hostUv;
in vec4 hostColor;
out vec4 hostResult;
vec4 effect(vec4 color, sampler2D image, vec2 uv, vec2 pixel);
void main() { hostResult = effect(hostColor, hostImage, hostUv, vec2(gl_FragCoord.x, host[1].z + host[1].w * gl_FragCoord.y)); }
#line 1
)";

struct UniformKind {
  GLenum type;
  int floats;
  void (*send)(GLint location, GLsizei count, const float* values);
};

// epoxy's entry points are variables that hold function pointers and are filled at run time. The
// template takes the variable's address, which is a constant, and reads the pointer at each call.
template <void (**SEND)(GLint, GLsizei, const GLfloat*)>
void sendFloats(GLint location, GLsizei count, const float* values) {
  (*SEND)(location, count, values);
}
// GL_TRUE says that the values come row by row: 1, 2, 3, 4 is the matrix with 1, 2 in its top row.
template <void (**SEND)(GLint, GLsizei, GLboolean, const GLfloat*)>
void sendRows(GLint location, GLsizei count, const float* values) {
  (*SEND)(location, count, GL_TRUE, values);
}
void sendWhole(GLint location, GLsizei count, const float* values) {
  std::array<GLint, 64> whole{};
  count = std::min<GLsizei>(count, whole.size());
  // Fractions are cut towards zero, 2.9 to 2. NaN and huge values fail the comparison and become
  // 0, since converting them to an int is undefined.
  for (GLsizei i = 0; i < count; ++i) whole[i] = std::abs(values[i]) < 1e9f ? GLint(values[i]) : 0;
  glUniform1iv(location, count, whole.data());
}

const UniformKind* kindOf(GLenum type) {
  static constexpr UniformKind KINDS[] = {
      {GL_FLOAT, 1, sendFloats<&epoxy_glUniform1fv>},
      {GL_FLOAT_VEC2, 2, sendFloats<&epoxy_glUniform2fv>},
      {GL_FLOAT_VEC3, 3, sendFloats<&epoxy_glUniform3fv>},
      {GL_FLOAT_VEC4, 4, sendFloats<&epoxy_glUniform4fv>},
      {GL_FLOAT_MAT2, 4, sendRows<&epoxy_glUniformMatrix2fv>},
      {GL_FLOAT_MAT3, 9, sendRows<&epoxy_glUniformMatrix3fv>},
      {GL_FLOAT_MAT4, 16, sendRows<&epoxy_glUniformMatrix4fv>},
      {GL_INT, 1, sendWhole},
      {GL_BOOL, 1, sendWhole},
  };
  for (const UniformKind& kind : KINDS)
    if (kind.type == type) return &kind;
  return nullptr;
}

std::string trimmed(std::string log) {
  // The length 3 is given because the set begins with a NUL. When the log holds nothing else, npos
  // + 1 wraps to 0 and leaves it empty.
  log.resize(log.find_last_not_of(std::string_view("\0\n ", 3)) + 1);
  return log.empty() ? "the driver gives no reason" : log;
}

Result<unsigned> stage(GLenum kind, std::initializer_list<std::string_view> parts) {
  unsigned shader = glCreateShader(kind);
  std::vector<const char*> texts;
  std::vector<GLint> lengths;
  for (std::string_view part : parts) {
    texts.push_back(part.data());
    lengths.push_back(GLint(part.size()));
  }
  glShaderSource(shader, GLsizei(parts.size()), texts.data(), lengths.data());
  glCompileShader(shader);
  GLint good = 0, length = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  glGetShaderiv(shader, GL_INFO_LOG_LENGTH, &length);
  std::string log(std::max(length, 0), 0);
  glGetShaderInfoLog(shader, length, nullptr, log.data());
  glDeleteShader(shader);
  return fail(trimmed(log));
}

// The program must be in use already, as `glUniform1i` writes to the current one.
void listUniforms(Program& program) {
  GLint count = 0;
  glGetProgramiv(program.name, GL_ACTIVE_UNIFORMS, &count);
  int unit = 0;
  for (GLint i = 0; i < count; ++i) {
    std::array<char, 256> text{};
    Program::Uniform uniform;
    glGetActiveUniform(program.name, i, text.size(), nullptr, &uniform.size, &uniform.type, text.data());
    uniform.name = text.data();
    // GL reports an array as `weights[0]`, which is kept as `weights`. Without a bracket `find`
    // gives npos, and the full size wins.
    uniform.name.resize(std::min(uniform.name.find('['), uniform.name.size()));
    uniform.location = glGetUniformLocation(program.name, text.data());
    if (uniform.name == "host") program.placeLocation = uniform.location;
    if (uniform.name.starts_with("host")) continue;
    if (uniform.type == GL_SAMPLER_2D) {
      uniform.unit = ++unit;
      glUniform1i(uniform.location, unit);
    } else if (const UniformKind* kind = kindOf(uniform.type)) {
      // An array of two mat3 gets 18 floats, all 0 like GL's own uniforms after linking, so
      // nothing need be sent until a value differs.
      uniform.values.resize(size_t(uniform.size) * kind->floats);
    }
    program.uniforms.push_back(std::move(uniform));
  }
}

}  // namespace

Result<std::unique_ptr<Program>> Resources::compile(const std::shared_ptr<Resources>& self, std::string_view source) {
  bool both = source.find("VERTEX") != std::string_view::npos;
  auto vertex = stage(GL_VERTEX_SHADER, {COMMON, VERTEX, both ? source : PLAIN_POSITION});
  if (!vertex) return fail(vertex.error());
  auto pixel = stage(GL_FRAGMENT_SHADER, {COMMON, PIXEL, source});
  if (!pixel) {
    glDeleteShader(*vertex);
    return fail(pixel.error());
  }
  // From here on the name belongs to `Program`, whose destructor deletes it when the link below
  // fails.
  auto program = std::make_unique<Program>();
  program->resources = self;
  program->name = glCreateProgram();
  glAttachShader(program->name, *vertex);
  glAttachShader(program->name, *pixel);
  glLinkProgram(program->name);
  glDeleteShader(*vertex);
  glDeleteShader(*pixel);
  GLint good = 0, length = 0;
  glGetProgramiv(program->name, GL_LINK_STATUS, &good);
  if (!good) {
    glGetProgramiv(program->name, GL_INFO_LOG_LENGTH, &length);
    std::string log(std::max(length, 0), 0);
    glGetProgramInfoLog(program->name, length, nullptr, log.data());
    return fail(trimmed(log));
  }
  glUseProgram(program->name);
  program_ = program.get();
  listUniforms(*program);
  return program;
}

void Resources::forget(Program& program) {
  flushQuads();
  stale = true;
  if (program_ == &program) program_ = nullptr;
  key.program = nullptr;
  glDeleteProgram(program.name);
}

Program::~Program() {
  if (resources->alive) resources->forget(*this);
}

Program::Uniform* Program::find(std::string_view name) {
  for (Uniform& uniform : uniforms)
    if (uniform.name == name) return &uniform;
  return nullptr;
}

bool Program::reads(unsigned texture) const {
  return std::ranges::any_of(uniforms, [&](const Uniform& uniform) { return uniform.surface && uniform.surface->texture() == texture; });
}

// For the program in use: values that changed, and textures, which units lose to other programs.
void Program::apply() {
  for (Uniform& uniform : uniforms) {
    if (uniform.type == GL_SAMPLER_2D) {
      glActiveTexture(GL_TEXTURE0 + uniform.unit);
      glBindTexture(GL_TEXTURE_2D, uniform.surface && uniform.surface->alive() ? uniform.surface->texture() : 0);
      // Unit 0 is made active again because the drawn image has its place there.
      glActiveTexture(GL_TEXTURE0);
    } else if (uniform.changed) {
      if (const UniformKind* kind = kindOf(uniform.type)) kind->send(uniform.location, uniform.size, uniform.values.data());
      uniform.changed = false;
    }
  }
}

Shader::Shader(std::unique_ptr<Program> program) : program_(std::move(program)) {}
Shader::~Shader() = default;

bool Shader::has(std::string_view uniform) const { return program_->find(uniform) != nullptr; }

bool Shader::send(std::string_view name, std::span<const float> values) {
  Program::Uniform* uniform = program_->find(name);
  if (!uniform || uniform->values.empty() || values.empty()) return false;
  size_t count = std::min(values.size(), uniform->values.size());
  if (std::equal(values.begin(), values.begin() + ptrdiff_t(count), uniform->values.begin())) return true;
  // Quads already waiting were drawn under the old value and must go out with it.
  if (program_->resources->key.program == program_.get()) program_->resources->flushQuads();
  std::copy_n(values.begin(), count, uniform->values.begin());
  uniform->changed = true;
  return true;
}

bool Shader::send(std::string_view name, const Ref<Surface>& texture) {
  Program::Uniform* uniform = program_->find(name);
  if (!uniform || uniform->type != GL_SAMPLER_2D) return false;
  if (uniform->surface == texture) return true;
  if (program_->resources->key.program == program_.get()) program_->resources->flushQuads();
  // Forces a new `aim`, which refuses a shader that reads the texture being drawn to.
  program_->resources->stale = true;
  uniform->surface = texture;
  return true;
}

}  // namespace host
