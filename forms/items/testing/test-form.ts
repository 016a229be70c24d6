/** A form host with stand-ins for its controls, for tests and the benchmark. */
import { newHexId } from "#base/id";
import { type CommandData, type RequestPayload, type RuntimeRequest, UI_RUNTIME } from "#forms/protocol";
import { createFormHost, type FormHostOptions } from "../form-host.ts";

/**
 * Messages that the host sends to its controls pile up in `commands` in order of arrival; those
 * without `data` are skipped, and none gets an answer.
 */
export function createTestForm(options: FormHostOptions) {
  const host = createFormHost(options);
  const { itemManager: manager, itemId } = host;
  const commands: CommandData[] = [];
  host.connect(async ({ data }) => void (data && commands.push(data)));

  // `envelope` is spread last, so it can replace any default, even `data` as a whole. Each call
  // has a new `transactionId`; undo takes back neighbouring entries with equal ids in one step, so
  // pass one id to group requests.
  const send = (propertyPath: string, payload: RequestPayload, envelope?: Partial<RuntimeRequest>) =>
    host.handleRequest({
      propertyPath,
      transactionId: newHexId(),
      tagName: "QZ5MC-TEXT-BOX",
      source: UI_RUNTIME,
      target: host.dataSource,
      data: { propertyPath, ...payload },
      request: true,
      id: "control",
      itemId,
      ...envelope,
    });
  const ask = async (path: string, payload: RequestPayload) => (await send(path, payload))?.data;

  return {
    ...host,
    manager,
    commands,
    send,
    ask,
    commit: (path: string, value: unknown, place?: RequestPayload) =>
      ask(path, { event: "change", value, ...place }),
    read: (path: string, place?: RequestPayload) => ask(path, { type: "getProp", ...place }),
    mask: (path: string, event: string, place?: RequestPayload) =>
      ask(path, { type: "masking", event, ...place }),
    // Reads the item manager directly, whereas `read` sends a request as a control would.
    stored: (path: string, rowIndex?: string) => manager.getValue(path, { rowIndex }, itemId),
    /** The current errors as "path row entry: messages", sorted. */
    errors: () =>
      manager.errors
        .map(({ propertyPath, rowIndex, repeatIndex, errorCollection }) => {
          // Only empty strings are dropped, so entry 0 stays: path "codes", row "" and entry 0
          // give "codes 0: ...".
          const place = [propertyPath, rowIndex, repeatIndex].filter((part) => part !== "");
          return `${place.join(" ")}: ${errorCollection.join("; ")}`;
        })
        .sort(),
    undo: () => manager.handleClientMessages({ type: "undo" }),
    redo: () => manager.handleClientMessages({ type: "redo" }),
  };
}
