import { FoldersIcon } from "@phosphor-icons/react";
import { useContentChange } from "#perspectives/content/objects";
import { ListTable, type ToolbarAction } from "#shell/widgets";
import { WithDetails } from "../details/with-details.tsx";
import { folderActions } from "../folder-actions.ts";
import { libraryBrowser } from "./library-browser.ts";
import { LibraryToolbar } from "./library-toolbar.tsx";
import { objectColumns } from "./object-columns.tsx";
import { useRowActions } from "./row-actions.ts";

const { list } = libraryBrowser;

/** The ways to bring something into the open folder: the first is the button, the others its menu. */
function useNewActions(): ToolbarAction[] {
  const root = list.useState((state) => state.scope.root);
  if (!root) return [];
  const [first, ...others] = folderActions
    .filter(({ show }) => show?.(root) ?? true)
    .map(
      ({ id, label, icon, run }): ToolbarAction => ({
        id,
        label,
        icon,
        place: "toolbar",
        run: () => run(root),
      }),
    );
  return first ? [{ ...first, tone: "main", choices: others }] : [];
}

/** Browses the folders and cases of the subscription. */
export default function Library() {
  useContentChange(list.reload);
  const rowActions = useRowActions();
  const newActions = useNewActions();
  return (
    <WithDetails list={list}>
      <ListTable
        list={list}
        headCells={objectColumns}
        actions={[...newActions, ...rowActions]}
        icon={FoldersIcon}
        names={{ one: "object", many: "objects" }}
        toolbar={<LibraryToolbar browser={libraryBrowser} />}
      />
    </WithDetails>
  );
}
