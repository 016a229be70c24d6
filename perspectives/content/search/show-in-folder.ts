import { ArrowElbowLeftUpIcon } from "@phosphor-icons/react";
import type { ContentObject } from "#content/objects";
import { showObject } from "#perspectives/content/browser";
import type { RowAction } from "#shell/widgets";

/** Goes from a result to the folder that it lies in. */
export const showInFolder: RowAction<ContentObject> = {
  id: "showInFolder",
  label: "Show in folder",
  icon: ArrowElbowLeftUpIcon,
  place: "row",
  show: ({ parent_folder_id }) => parent_folder_id !== "",
  run: showObject,
};
