import { create } from "zustand";
import { readRecord } from "#content/objects";
import { request, serviceRequest } from "#shell/net";

/** Whether the tenant's search index answers. */
export const useFullText = create<{ enabled: boolean }>(() => ({ enabled: false }));

const key = "ft_search_enabled";
const path = `/cms/configs/${key}`;

function take(answer: unknown): void {
  const setting = readRecord(answer);
  if (setting.key === key) useFullText.setState({ enabled: setting.value === "true" });
}

export const readFullText = async (): Promise<void> =>
  take((await request(serviceRequest("get", path), { quiet: true })).data);

/** Switches the index on for all who use the tenant. */
export const activateFullText = async (): Promise<void> =>
  take((await request(serviceRequest("put", path, { data: { key, value: "true" }, isAction: true }))).data);
