import { create } from "zustand";
import type { Result } from "#base/result";
import { expectJson, request, serviceRequest } from "#shell/net";

/** Whether the tenant's search index answers. */
export const useFullText = create<{ enabled: boolean }>(() => ({ enabled: false }));

const key = "ft_search_enabled";
const path = `/cms/configs/${key}`;

const expectSetting = expectJson((setting) => (setting.key === key ? setting.value === "true" : null));

function store(result: Result<boolean>): void {
  if (result.ok) useFullText.setState({ enabled: result.data });
}

/** A tenant that has never had an index lacks the setting, so a failure isn't reported. */
export const readFullText = async (): Promise<void> =>
  store(await request(serviceRequest("get", path), expectSetting, { quiet: true }));

/** Switches the index on for the whole tenant. */
export const activateFullText = async (): Promise<void> =>
  store(
    await request(
      serviceRequest("put", path, { data: { key, value: "true" }, isAction: true }),
      expectSetting,
    ),
  );
