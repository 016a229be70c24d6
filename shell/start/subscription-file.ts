import { readList, readRecord, readText } from "#base/json";
import type { AppConfig } from "#shell/config";
import { appContext, notify } from "#shell/context";
import { expectJson, request, runRequest, serviceRequest } from "#shell/net";
import { buildSetting } from "#shell/settings";
import { runWith } from "./running-config.ts";
import { useStart } from "./start-store.ts";

const files = "/cms/instances/file/cms_file";

/** Stores the configuration for all who use the subscription, and runs with it. Says whether it worked. */
export async function saveSubscriptionConfig(config: AppConfig): Promise<boolean> {
  const blobId = await storeContent(JSON.stringify(config, null, 2));
  if (!blobId) return false;
  const { subscriptionFileId } = useStart.getState();
  const isV3 = appContext().cssVersion === "v3";
  const answer = await request(
    serviceRequest("post", subscriptionFileId ? `${files}/${subscriptionFileId}/nextVersion` : files, {
      isAction: true,
      data: {
        name: buildSetting("REACT_APP_CONFIG_FILE"),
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
    }),
    expectJson(({ id }) => readText(id) || null),
  );
  if (!answer.ok) return false;
  useStart.setState({ subscriptionFileId: answer.data });
  runWith(config, "subscription");
  notify("success", "The configuration is stored for the subscription.");
  return true;
}

/** Puts a text into the content storage. Gives the id under which it lies there, or nothing when it failed. */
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

/** Removes all versions of the subscription's file. The running configuration stays until the next start. */
export const deleteSubscriptionConfig = (): Promise<boolean> =>
  new Promise((resolve) => {
    const { subscriptionFileId } = useStart.getState();
    runRequest(
      serviceRequest("delete", `${files}/${subscriptionFileId}/all`, { isAction: true }),
      ({ status }) => {
        if (status === 204) useStart.setState({ subscriptionFileId: "" });
        resolve(status === 204);
      },
      "Successfully deleted the Subscription specific config. Reload the app to read the app config file.",
    );
  });
