/*
 * Registers the dialog by its tag only, without a definition type.
 */
import type { ControlRegistration } from "../core/index.ts";
import { Dialog } from "./dialog.ts";

export { Dialog };

export const dialogControls: ControlRegistration[] = [{ tag: "qz5mc-dialog", element: Dialog }];
