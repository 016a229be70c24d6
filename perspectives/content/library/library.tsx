import { FoldersIcon } from "@phosphor-icons/react";
import { type RefObject, useEffect, useRef } from "react";
import { type ContentObject, useContentChange } from "#content/objects";
import type { BrowseAction } from "#perspectives/content/actions";
import { ListTable, type ToolbarAction } from "#shell/widgets";
import { libraryBrowser } from "../browser/library-browser.ts";
import { LibraryToolbar } from "../browser/library-toolbar.tsx";
import { objectColumns } from "../browser/object-columns.tsx";
import { WithDetails } from "../details/with-details.tsx";
import { folderActions } from "../folder-actions.ts";
import { DropTarget } from "./drop-target.tsx";
import { useRowActions } from "./row-actions.ts";

const { list, useFolder, refresh, up } = libraryBrowser;

/** The toolbar buttons of the open folder. The creating actions share one split button. */
function barActions(root: ContentObject): ToolbarAction[] {
  const buttons = (wanted: BrowseAction["place"]): ToolbarAction[] =>
    folderActions
      .filter(({ place, show }) => place === wanted && (show?.(root) ?? true))
      .map(({ id, label, icon, run }) => ({ id, label, icon, place: "toolbar", run: () => run(root) }));
  const [first, ...choices] = buttons("new");
  return [...buttons("bar"), ...(first ? [{ ...first, tone: "main" as const, choices }] : [])];
}

const takeFiles = folderActions.find((action) => action.takeFiles)?.takeFiles;

/** What has a use of its own for these keys. */
const ownKeys = "input, textarea, [role=dialog], [role=menu], [data-region=drawer]";

/**
 * Alt and an arrow, or Backspace, lead to the folder above, as in file managers. They do so too while the details have the
 * focus, as after saving, or nothing has it, as after a press beside the rows.
 */
function useWayUp(list: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const abort = new AbortController();
    const press = (event: KeyboardEvent) => {
      const leadsUp =
        (event.key === "Backspace" && !event.metaKey) || (event.altKey && event.key === "ArrowUp");
      if (!leadsUp || (event.target as Element).closest(ownKeys)) return;
      if (!list.current?.checkVisibility()) return;
      event.preventDefault();
      up();
    };
    window.addEventListener("keydown", press, abort);
    return () => abort.abort();
  }, [list]);
}

/** Browses the folders and cases of the subscription. */
export default function LibraryBrowse() {
  useContentChange(refresh);
  const root = useFolder((folder) => folder.root);
  const rowActions = useRowActions();
  const box = useRef<HTMLDivElement>(null);
  useWayUp(box);
  return (
    <WithDetails list={list} folder={root}>
      <DropTarget
        name={root?.name ?? ""}
        onFiles={root && takeFiles ? (files) => takeFiles(root, files) : undefined}
      >
        <div ref={box} style={{ display: "flex", flex: 1, minWidth: 0 }}>
          <ListTable
            list={list}
            headCells={objectColumns}
            actions={[...(root ? barActions(root) : []), ...rowActions]}
            icon={FoldersIcon}
            names={{ one: "object", many: "objects" }}
            emptyHint="Create a document, or drop files here."
            toolbar={<LibraryToolbar browser={libraryBrowser} />}
          />
        </div>
      </DropTarget>
    </WithDetails>
  );
}
