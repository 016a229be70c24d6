import { type CommandData, UI_RUNTIME } from "#forms/protocol";
import type { ItemManager } from "./item-manager.ts";
import type { Address } from "./records.ts";

/** Resolves when the controls have carried the command out. */
export async function sendMessageToUIRuntime(manager: ItemManager, data: CommandData): Promise<void> {
  await manager.sendMessageToRuntime({ target: UI_RUNTIME, dataSource: manager.dataSource, data });
}

/** Makes the controls of a value read it again. They also hide their error, so errors are sent afterwards. */
export function rebind(
  manager: ItemManager,
  { propertyPath, rowIndex, itemId }: Address,
  extra?: Pick<CommandData, "disableMasking">,
): Promise<void> {
  return sendMessageToUIRuntime(manager, { type: "rebind", propertyPath, rowIndex, itemId, ...extra });
}
