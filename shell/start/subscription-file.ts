import { isSameJson, readJson, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { type AppConfig, isConfiguration, mergeConfig } from "#shell/config";
import { appContext, notify } from "#shell/context";
import {
  changeOnce,
  expectFile,
  expectJson,
  expectStatus,
  removeOnce,
  request,
  serviceRequest,
} from "#shell/net";
import { installationSetting } from "#shell/settings";
import { askToConfirm } from "#shell/widgets";
import { applyConfig } from "./running-config.ts";
import { useStart } from "./start-store.ts";

const files = "/cms/instances/file/cms_file";

export const fileName = installationSetting("REACT_APP_CONFIG_FILE");

/** Milliseconds. The app has to start even if the content service doesn't answer. */
const startTimeout = 20_000;

export interface SubscriptionFile {
  id: string;
  /** "" if the service names none. */
  downloadAddress: string;
}

/** The latest version of the subscription's configuration file, or null if there is none. */
export async function findSubscriptionFile(quiet = false): Promise<Result<SubscriptionFile | null>> {
  const filter = `latest eq 'true' and name eq '${encodeURIComponent(fileName.replaceAll("'", "''"))}'`;
  const path = `/cms/instances/folder/cms_folder/subscription-root/items?include-total=true&filter=${filter}`;
  const answer = await request(
    serviceRequest("get", path, { timeout: startTimeout }),
    expectJson(({ _embedded }) => readList(readRecord(_embedded).collection)),
    { quiet },
  );
  if (!answer.ok) return answer;
  const { id, _links } = readRecord(answer.data[0]);
  const link = readRecord(readRecord(_links)["urn:quennel:linkrel:download-media"]);
  return success(readText(id) ? { id: readText(id), downloadAddress: readText(link.href) } : null);
}

export async function readSubscriptionFile(downloadAddress: string): Promise<Result<string>> {
  if (!downloadAddress) return failure("The file has no content.");
  const call = serviceRequest("get", downloadAddress, { responseType: "blob", timeout: startTimeout });
  const answer = await request(call, expectFile());
  return answer.ok ? success(await answer.data.text()) : answer;
}

/** Joins the user's configuration with what others have stored since it was `read`. Null if the user declines. */
export type CombineConfigs = (latest: AppConfig, read: AppConfig | null) => Promise<AppConfig | null>;

/**
 * Stores the configuration for the subscription and applies it. False after a failure.
 * @param combine joins it with the `latest` one, which somebody has stored since this page has `read` the file, if it
 * could. With null, nothing is stored.
 */
export async function saveSubscriptionConfig(
  own: AppConfig,
  combine: CombineConfigs,
  signal?: AbortSignal,
): Promise<boolean> {
  const latest = await findSubscriptionFile();
  if (!latest.ok) return false;
  const subscriptionFileId = latest.data?.id;
  const known = useStart.getState();
  let config: AppConfig | null = own;
  if (latest.data && subscriptionFileId !== known.subscriptionFileId) {
    const text = await readSubscriptionFile(latest.data.downloadAddress);
    if (!text.ok) return false;
    const document = readJson(text.data);
    if (isConfiguration(document))
      config = await combine(mergeConfig(document, appContext().baseConfig), known.subscriptionConfig);
  }
  if (!config) return false;
  const blobId = await storeContent(JSON.stringify(config, null, 2));
  if (!blobId || signal?.aborted) return false;
  const isV3 = appContext().cssVersion === "v3";
  const answer = await changeOnce({
    request: serviceRequest(
      "post",
      subscriptionFileId ? `${files}/${subscriptionFileId}/nextVersion` : files,
      {
        isAction: true,
        data: {
          name: fileName,
          description: "Config file for KZR Lumetry settings",
          version_label: [subscriptionFileId ? "next" : "first"],
          renditions: [
            {
              name: "app.config.json",
              blob_id: blobId,
              rendition_type: "primary",
              ...(isV3 && { source: "FILE_ID" }),
            },
          ],
        },
      },
    ),
    expected: expectJson(({ id }) => readText(id) || null),
    key: fileName,
    values: config,
    async find() {
      const found = await findSubscriptionFile(true);
      if (!found.ok) return found;
      if (!found.data || found.data.id === subscriptionFileId) return success(null);
      const text = await readSubscriptionFile(found.data.downloadAddress);
      return mapResult(text, (stored) =>
        isSameJson(readJson(stored), config) ? (found.data?.id ?? null) : null,
      );
    },
  });
  if (!answer.ok) return false;
  useStart.setState({ subscriptionFileId: answer.data, subscriptionConfig: config });
  applyConfig(config, "subscription");
  notify("success", "The configuration is stored for the subscription.");
  return true;
}

/** Uploads a text to the content storage and returns its blob id; undefined after a failure. */
async function storeContent(text: string): Promise<string | undefined> {
  const { cssUrl, cssVersion, tenantId } = appContext();
  const data = new FormData();
  data.append("file", new Blob([text], { type: "application/json" }), "app.config.json");
  const url =
    cssVersion === "v2"
      ? `${cssUrl}/v2/tenant/${tenantId}/content?avs-scan=false`
      : `${cssUrl}/v3/files/fromStream`;
  const answer = await request(
    serviceRequest("post", url, {
      isAction: true,
      data,
      headers: { "Content-Type": "multipart/form-data" },
    }),
    expectJson(
      ({ id, entries }) => readText(cssVersion === "v2" ? readRecord(readList(entries)[0]).id : id) || null,
    ),
  );
  return answer.ok ? answer.data : undefined;
}

const newerConfig = {
  title: "Delete the newer configuration",
  verb: "Delete",
  danger: true,
  content: "Somebody has stored another configuration for the subscription since this page was opened.",
};

/**
 * Removes all versions of the subscription's file, and asks if others have stored it anew. The running configuration stays
 * until the next start.
 */
export async function deleteSubscriptionConfig(signal: AbortSignal): Promise<boolean> {
  const latest = await findSubscriptionFile();
  if (!latest.ok || signal.aborted) return false;
  if (latest.data) {
    const { id } = latest.data;
    if (id !== useStart.getState().subscriptionFileId && !(await askToConfirm(newerConfig))) return false;
    const removed = await removeOnce({
      request: serviceRequest("delete", `${files}/${id}/all`, { isAction: true }),
      expected: expectStatus(204),
      isGone: async () => mapResult(await findSubscriptionFile(true), (file) => file === null),
    });
    if (!removed.ok) return false;
  }
  useStart.setState({ subscriptionFileId: "", subscriptionConfig: null });
  notify(
    "success",
    "Successfully deleted the Subscription specific config. Reload the app to read the app config file.",
  );
  return true;
}
