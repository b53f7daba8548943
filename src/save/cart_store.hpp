// `CartStore`: the installed carts. Each is a file in the folder "carts"; a registry in the options lets the launcher show
// them without reading the files. A cart file copied there by hand joins the registry with the next `list`.
#pragma once

#include "save/cart_manifest.hpp"
#include "save/save_data.hpp"

namespace save {

class CartStore {
 public:
  // `files`: the user's save folder. Carts stay there when options and saves lie in a portable one.
  CartStore(SaveData& saves, core::PersistenceFs& files) : saves_(saves), files_(files) {}

  struct Installed {
    Ref<Table> cart;
    std::string hash;
  };
  // Rows by title: the registry's fields, and `file`.
  std::vector<Ref<Table>> index();
  // The same of what can be read, with `label`, `cart` (all of it) and `cartHash`; `edition`: only carts of that one.
  std::vector<Ref<Table>> list(std::string_view edition = {});

  Result<Installed> get(std::string_view id);
  Result<CartManifest::LabelArt> labelArt(std::string_view id);
  struct File {
    std::string text, hash;
  };
  Result<File> exportFile(std::string_view id);

  Result<Installed> install(std::string_view text);  // success: it was read back, and the registry knows it
  Result<> uninstall(std::string_view id);           // its saves stay

  // A cart of the mods as they are now. `unresolved`: rows {`id`, `name`, `version`, `reason`} of mods that nobody else can
  // fetch. `identity`: the cart's own fields; `settings`: mod id → that mod's settings.
  struct Captured {
    Ref<Table> cart, unresolved;
  };
  static Result<Captured> capture(const Value& identity, const Value& mods, const Value& settings = {});

  static std::string fileFor(std::string_view id);

 private:
  bool exists(const std::string& name);
  bool updateRegistry(const Ref<Table>& carts, const Value& activeCart = {});

  SaveData& saves_;
  core::PersistenceFs& files_;
};

}  // namespace save
