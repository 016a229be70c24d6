/*
 * Lists the versions of an object by descending number, up to 100 to a page, and marks the one
 * whose details are open. The narrow layout uses the same columns with a shorter date. A change of
 * the object's content reloads the list, and a version created from the toolbar goes to `succeed`,
 * so that the details can move on to it. An opened row adds the labels, if there are any, and the
 * facts about that version.
 */
import { ClockCounterClockwiseIcon, EyeIcon } from "@phosphor-icons/react";
import { formatDay } from "#base/date";
import { listText } from "#base/intl";
import {
  type ContentObject,
  loadPages,
  objectPath,
  principalName,
  readContentObject,
  useContentChange,
} from "#content/objects";
import { type HeadCell, NameValueRow, nameWidth, PanelList, useList } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { ObjectFacts } from "../properties/object-facts.tsx";
import {
  deleteVersionAction,
  downloadVersionAction,
  newVersionAction,
  viewVersionAction,
} from "./version-actions.tsx";

const versionColumns: HeadCell<ContentObject>[] = [
  { id: "version_no", label: "Version No", numeric: true, sorting: true, filter: true },
  { id: "latest", label: "Latest", boolean: true, filter: true, secondary: true },
  { id: "mime_type", label: "Mime Type", filter: true, maxWidth: 250, secondary: true },
  { id: "version_label", label: "Labels", repeating: true, filter: true, secondary: true },
  { id: "update_time", label: "Updated", date: true, sorting: true },
  {
    id: "updated_by",
    label: "Updated by",
    secondary: true,
    renderItem: ({ updated_by }) => principalName(updated_by),
  },
];

/** Beside the list of objects there is room for the day alone. */
const narrowColumns = versionColumns.map((column) =>
  column.id === "update_time"
    ? { ...column, maxWidth: 112, renderItem: (version: ContentObject) => formatDay(version.update_time) }
    : column,
);

/** The versions of a file, the newest first. */
export default function Versions({ object, wide, succeed }: DetailsTabProps) {
  // The loader gets `versionColumns` in both layouts. The narrow ones differ only in how a date is
  // drawn, so what is loaded doesn't depend on the width.
  const list = useList<ContentObject>({
    rowsPerPage: 100,
    sort: "version_no",
    order: "desc",
    load: loadPages(`${objectPath(object)}/versions`, versionColumns, readContentObject),
  });
  useContentChange(list.reload, object.id);
  // This column is made here because it compares each row with the present object. It isn't among
  // the columns given to the loader, since "cur" is only a mark to draw and not a value to load.
  const shownMark: HeadCell<ContentObject> = {
    id: "cur",
    label: "",
    maxWidth: 36,
    renderItem: ({ id }) =>
      id === object.id && <EyeIcon size={16} aria-label="Selected version" style={{ display: "block" }} />,
  };
  return (
    <PanelList
      wide={wide}
      list={list}
      headCells={[shownMark, ...(wide ? versionColumns : narrowColumns)]}
      actions={[
        newVersionAction(object, succeed),
        viewVersionAction,
        downloadVersionAction,
        deleteVersionAction,
      ]}
      names={{ one: "version", many: "versions" }}
      icon={ClockCounterClockwiseIcon}
      rowCollapseChildren={(version) => (
        <>
          {version.version_label.length > 0 && (
            <NameValueRow inName="Labels" inValue={listText(version.version_label)} inMinWidth={nameWidth} />
          )}
          <ObjectFacts object={version} />
        </>
      )}
    />
  );
}
