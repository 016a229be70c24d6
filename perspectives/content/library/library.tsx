import { FoldersIcon } from "@phosphor-icons/react";
import type { FolderAction } from "#perspectives/content/actions";
import { useContentChange } from "#perspectives/content/objects";
import { ListTable, type ToolbarAction } from "#shell/widgets";
import { WithDetails } from "../details/with-details.tsx";
import { folderActions } from "../folder-actions.ts";
import { libraryBrowser } from "./library-browser.ts";
import { LibraryToolbar } from "./library-toolbar.tsx";
import { objectColumns } from "./object-columns.tsx";
import { useRowActions } from "./row-actions.ts";

const { list, useFolder, refresh } = libraryBrowser;

/** The buttons of the open folder. */
function useFolderActions(): ToolbarAction[] {
  const root = useFolder((folder) => folder.root);
  if (!root) return [];
  const buttons = (wanted: FolderAction["place"]): ToolbarAction[] =>
    folderActions
      .filter(({ place, show }) => place === wanted && (show?.(root) ?? true))
      .map(({ id, label, icon, run }) => ({ id, label, icon, place: "toolbar", run: () => run(root) }));
  const [first, ...choices] = buttons("new");
  return [...buttons("bar"), ...(first ? [{ ...first, tone: "main" as const, choices }] : [])];
}

/** Browses the folders and cases of the subscription. */
export default function Library() {
  useContentChange(refresh);
  const root = useFolder((folder) => folder.root);
  const rowActions = useRowActions();
  const barActions = useFolderActions();
  return (
    <WithDetails list={list} folder={root}>
      <ListTable
        list={list}
        headCells={objectColumns}
        actions={[...barActions, ...rowActions]}
        icon={FoldersIcon}
        names={{ one: "object", many: "objects" }}
        toolbar={<LibraryToolbar browser={libraryBrowser} />}
      />
    </WithDetails>
  );
}
