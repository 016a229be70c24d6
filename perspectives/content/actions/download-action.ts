import { DownloadSimpleIcon } from "@phosphor-icons/react";
import { isFile, readMeantVersion } from "#content/objects";
import { cancelDownload, downloadObject } from "#content/transfers";
import type { ObjectAction } from "./object-action.ts";

export const downloadAction: ObjectAction = {
  id: "downloadObject",
  label: "Download",
  icon: DownloadSimpleIcon,
  place: "row",
  show: isFile,
  off: ({ download_url }) => (download_url ? undefined : "it has no content"),
  async run(listed) {
    const object = await readMeantVersion(listed);
    if (object) await downloadObject(object);
  },
  stop: cancelDownload,
};
