/*
 * Calls `defineFormsDesigner` on import and passes on the index's named exports.
 */
import { defineFormsDesigner } from "./index.ts";

export * from "./index.ts";

defineFormsDesigner();
