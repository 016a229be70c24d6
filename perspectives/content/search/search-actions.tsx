import {
  ArrowSquareOutIcon,
  EraserIcon,
  FloppyDiskIcon,
  LinkIcon,
  ListMagnifyingGlassIcon,
  MagnifyingGlassIcon,
} from "@phosphor-icons/react";
import { LinkDialog, OpenSavedDialog, SaveDialog } from "#content/saved-files";
import type { ToolbarAction } from "#shell/widgets";
import { openDialog } from "#shell/widgets";
import { activateFullText } from "./full-text.ts";
import { clearSearch, runSearch } from "./results.ts";
import { openSavedSearch, savedSearches, saveSearch } from "./saved-search.ts";
import { changeFile, useSearch } from "./search-store.ts";

const savedFile = () => useSearch.getState().file;

const save = (asNew: boolean) => () =>
  openDialog((onClose) => (
    <SaveDialog
      kind={savedSearches}
      onSave={saveSearch}
      target={asNew ? null : savedFile()}
      onClose={onClose}
    />
  ));

/** What can be done with the search as a whole. `whenWhole` holds back what needs all of its conditions. */
export const searchActions = (
  hasIndex: boolean,
  whenWhole: (run: () => unknown) => () => unknown,
): ToolbarAction[] => [
  {
    id: "clearSearch",
    label: "Clear",
    icon: EraserIcon,
    place: "toolbar",
    run: clearSearch,
  },
  {
    id: "openSearch",
    label: "Open",
    icon: ArrowSquareOutIcon,
    place: "toolbar",
    run: () =>
      openDialog((onClose) => (
        <OpenSavedDialog
          kind={savedSearches}
          onOpen={openSavedSearch}
          current={savedFile()}
          onCurrentChange={changeFile}
          onClose={onClose}
        />
      )),
  },
  {
    id: "saveSearch",
    label: "Save",
    icon: FloppyDiskIcon,
    place: "toolbar",
    off: () => (savedFile()?.latest === false ? "there is a newer version of this search" : undefined),
    run: whenWhole(save(false)),
    choices: [
      {
        id: "saveSearchAs",
        label: "Save as",
        icon: FloppyDiskIcon,
        place: "toolbar",
        run: whenWhole(save(true)),
      },
      {
        id: "showUrl",
        label: "Show link",
        icon: LinkIcon,
        place: "toolbar",
        off: () => (savedFile() ? undefined : "save the search first"),
        run() {
          const file = savedFile();
          if (!file) return;
          const query = { action: "searchload", searchid: file.id };
          openDialog((onClose) => (
            <LinkDialog title={`Link to ${file.name}`} query={query} onClose={onClose} />
          ));
        },
      },
    ],
  },
  {
    id: "runSearch",
    label: "Search",
    icon: MagnifyingGlassIcon,
    place: "toolbar",
    tone: "main",
    run: whenWhole(runSearch),
    choices: hasIndex
      ? []
      : [
          {
            id: "activateFT",
            label: "Activate full-text search",
            icon: ListMagnifyingGlassIcon,
            place: "toolbar",
            run: activateFullText,
          },
        ],
  },
];
