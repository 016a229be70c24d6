/** The module for foreign pages. */
import { registerElement } from "./element.ts";

export { DefaultDrdModel } from "./default-drd-model.ts";

registerElement();
