import { DownloadSimpleIcon } from "@phosphor-icons/react";
import { cancelDownload, downloadObject } from "#content/transfers";
import type { ObjectAction } from "./object-action.ts";

export const downloadAction: ObjectAction = {
  id: "downloadObject",
  label: "Download",
  icon: DownloadSimpleIcon,
  place: "row",
  show: ({ category }) => category === "file",
  off: ({ download_url }) => (download_url ? undefined : "it has no content"),
  run: downloadObject,
  stop: cancelDownload,
};
