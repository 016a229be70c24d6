import { FoldersIcon } from "@phosphor-icons/react";
import { type ContentObject, useContentChange } from "#perspectives/content/objects";
import { type ListAction, ListTable } from "#shell/widgets";
import { WithDetails } from "../details/with-details.tsx";
import { objectActions } from "../object-actions.ts";
import { libraryList } from "./library-list.ts";
import { objectColumns } from "./object-columns.tsx";

const rowActions = objectActions.filter(
  (action): action is typeof action & ListAction<ContentObject> => action.place !== "details",
);

/** Browses the folders and cases of the subscription. */
export default function Library() {
  useContentChange(libraryList.reload);
  return (
    <WithDetails list={libraryList}>
      <ListTable
        list={libraryList}
        headCells={objectColumns}
        actions={rowActions}
        icon={FoldersIcon}
        names={{ one: "object", many: "objects" }}
      />
    </WithDetails>
  );
}
