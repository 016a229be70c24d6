/*
 * Calls `defineFormControls` as soon as it is imported, and passes on the index's exports.
 */
import { defineFormControls } from "./index.ts";

export * from "./index.ts";

defineFormControls();
