import { create } from "zustand";
import type { Result } from "#base/result";
import { notify } from "#shell/context";
import { expectJson, request, serviceRequest } from "#shell/net";

/** Whether the tenant's search index answers. */
export const useFullText = create<{ enabled: boolean }>(() => ({ enabled: false }));

const key = "ft_search_enabled";
const path = `/cms/configs/${key}`;

const expectSetting = expectJson((setting) => (setting.key === key ? setting.value === "true" : null));

function store(result: Result<boolean>): void {
  if (result.ok) useFullText.setState({ enabled: result.data });
}

export async function readFullText(): Promise<void> {
  const result = await request(serviceRequest("get", path), expectSetting, { quiet: true });
  // A tenant that has never had an index lacks the setting.
  if (!result.ok && result.status !== 404)
    notify("error", `The full-text setting could not be loaded.|${result.reason}`);
  store(result);
}

/** Switches the index on for the whole tenant. */
export const activateFullText = async (): Promise<void> =>
  store(
    await request(
      serviceRequest("put", path, { data: { key, value: "true" }, isAction: true }),
      expectSetting,
    ),
  );
