import { Button, styled } from "@mui/material";
import { ClockCounterClockwiseIcon, EyeIcon } from "@phosphor-icons/react";
import {
  type ContentObject,
  objectPath,
  readContentObject,
  readPage,
  useContentChange,
} from "#perspectives/content/objects";
import { buildCmsFilterExpression } from "#shell/cms";
import { type HeadCell, ListTable, useList } from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { ObjectFacts } from "../properties/object-facts.tsx";
import { deleteVersionAction, newVersionAction } from "./version-actions.tsx";

/** In the narrow panel the list reaches the edges, which it hasn't room to stay away from. */
const Narrow = styled("div")({
  margin: "0 -16px",
  "& > .MuiButton-root": { margin: "0 16px 10px" },
});

const versionColumns: HeadCell<ContentObject>[] = [
  { id: "version_no", label: "Version No", numeric: true, sorting: true, filter: true },
  { id: "latest", label: "Latest", boolean: true, filter: true },
  { id: "mime_type", label: "Mime Type", filter: true, maxWidth: 250, secondary: true },
  { id: "version_label", label: "Labels", repeating: true, filter: true },
];

/** The versions of a file, the newest first. */
export default function Versions({ object, wide }: DetailsTabProps) {
  const list = useList<ContentObject>({
    rowsPerPage: 100,
    sort: "version_no",
    order: "desc",
    load: ({ filters, ...query }) =>
      readPage(
        `${objectPath(object)}/versions`,
        { ...query, filter: buildCmsFilterExpression(filters, versionColumns) },
        readContentObject,
      ),
  });
  useContentChange(list.reload);
  const shownMark: HeadCell<ContentObject> = {
    id: "cur",
    label: "",
    maxWidth: 36,
    renderItem: ({ id }) => id === object.id && <EyeIcon size={16} aria-label="Shown here" />,
  };
  const create = newVersionAction(object);
  const table = (
    <ListTable
      plain={!wide}
      list={list}
      headCells={[shownMark, ...versionColumns]}
      actions={[create, deleteVersionAction]}
      names={{ one: "version", many: "versions" }}
      icon={ClockCounterClockwiseIcon}
      rowCollapseChildren={(version) => <ObjectFacts object={version} />}
    />
  );
  if (wide) return table;
  return (
    <Narrow>
      <Button
        disabled={create.off?.() !== undefined}
        title={create.off?.()}
        startIcon={<create.icon size={16} />}
        onClick={create.run}
      >
        {create.label}
      </Button>
      {table}
    </Narrow>
  );
}
