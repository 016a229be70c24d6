import { type CommandData, UI_RUNTIME } from "#forms/protocol";
import type { FormState } from "./form-state.ts";
import type { Address } from "./records.ts";

/** Resolves when the controls have carried the command out. */
export async function sendMessageToUIRuntime(state: FormState, data: CommandData): Promise<void> {
  await state.sendMessageToRuntime({ target: UI_RUNTIME, dataSource: state.dataSource, data });
}

/** Makes the controls of a value read it again. They also hide their error, so errors are sent afterwards. */
export function rebind(
  state: FormState,
  { propertyPath, rowIndex, itemId }: Address,
  extra?: Pick<CommandData, "disableMasking">,
): Promise<void> {
  return sendMessageToUIRuntime(state, { type: "rebind", propertyPath, rowIndex, itemId, ...extra });
}
