/** The module for foreign pages. */
import { registerElement } from "./element.ts";

export { DefaultDrdModel } from "./default-drd-model.ts";
export type {
  DrdChange,
  DrdJson,
  DrdModelerConfig,
  DrdModelerElement,
  Provider,
  ProviderEntry,
} from "./index.ts";

// Runs on import, so a page needs no call of its own.
registerElement();
