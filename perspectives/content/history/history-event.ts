import { readRecord, readText } from "#base/json";
import { mapResult } from "#base/result";
import { type ContentObject, createContent, loadCollection, objectPath, readCmsPage } from "#content/objects";
import { expectConfirmation } from "#shell/net";
import type { ListQuery } from "#shell/widgets";

/** What the writer of an event says about it. */
export interface NewEvent {
  action_name: string;
  event_source: string;
  event_status: string;
  event_application: string;
  event_message: string;
  additional_data: string;
}

/** Something that happened to an object. */
export interface HistoryEvent extends NewEvent {
  /** Events have none of their own: their position in the list. */
  id: string;
  event_user: string;
  event_time: string;
}

const readEvent = (row: unknown): Omit<HistoryEvent, "id"> => {
  const event = readRecord(row);
  return {
    action_name: readText(event.action_name),
    event_source: readText(event.event_source),
    event_status: readText(event.event_status),
    event_application: readText(event.event_application),
    event_message: readText(event.event_message),
    additional_data:
      typeof event.additional_data === "object" && event.additional_data !== null
        ? JSON.stringify(event.additional_data)
        : readText(event.additional_data),
    event_user: readText(event.event_user),
    event_time: readText(event.event_time),
  };
};

export const historyPath = (object: ContentObject): string => `${objectPath(object)}/history`;

export async function loadHistory(path: string, query: ListQuery<undefined> & { signal: AbortSignal }) {
  const answer = await readCmsPage(path, query, readEvent);
  return mapResult(answer, (page) => ({
    ...page,
    rows: page.rows.map((event, index) => ({ ...event, id: String(index) })),
  }));
}

/** Writes an event into the history of an object; fields that are empty are left to the service. */
export async function addEvent(object: ContentObject, event: NewEvent): Promise<boolean> {
  const given = Object.fromEntries(Object.entries(event).filter(([, value]) => value !== ""));
  const path = historyPath(object);
  const result = await createContent({
    path,
    data: given,
    expected: expectConfirmation,
    lookup: {
      load: loadCollection(`${path}?page=1&items-per-page=100`),
      madeAt: "event_time",
      madeBy: "event_user",
      read: (row) => row.action_name === event.action_name || null,
    },
  });
  return result.ok;
}
