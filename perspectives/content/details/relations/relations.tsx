/*
 * Lists the relations of an object in both directions, with actions to create one, go to the
 * object at the other end, or delete one. `columns` both draws the list and goes to
 * `loadRelations`, which needs it to turn the filters into a query. Content changes reload the
 * list, and an expanded row shows the relation's facts.
 */
import { styled } from "@mui/material";
import {
  ArrowLeftIcon,
  ArrowRightIcon,
  ArrowSquareOutIcon,
  ArrowsLeftRightIcon,
  PlusIcon,
} from "@phosphor-icons/react";
import { type ContentObject, ObjectIcon, useContentChange } from "#content/objects";
import { hasMoreVersions } from "#content/removal";
import { deleteObjectAction } from "#perspectives/content/actions";
import { showObject } from "#perspectives/content/browser";
import {
  type HeadCell,
  type ListAction,
  onDemandDialog,
  openDialog,
  PanelList,
  useList,
} from "#shell/widgets";
import type { DetailsTabProps } from "../details-tab.ts";
import { loadRelations, type Relation } from "./relation.ts";
import { RelationFacts } from "./relation-facts.tsx";

/**
 * Loaded when the dialog is first needed, so its form and picker don't weigh on opening the tab.
 */
const CreateRelationDialog = onDemandDialog(() => import("./create-relation-dialog.tsx"));

const Other = styled("span")(({ theme }) => ({
  "& > svg": { marginRight: 8, verticalAlign: "text-bottom" },
  "& > svg:first-of-type": { marginRight: 4, color: theme.vars.palette.soft },
}));

/**
 * `other` is null for a deleted or inaccessible object. The direction is still known then, so the
 * arrow stays and a text replaces the name.
 */
function OtherObject({ relation: { other, isOutward } }: { relation: Relation }) {
  const Direction = isOutward ? ArrowRightIcon : ArrowLeftIcon;
  return (
    <Other title={`${isOutward ? "To" : "From"} ${other?.name ?? "an unavailable object"}`}>
      <Direction size={14} aria-label={isOutward ? "To" : "From"} /> {other && <ObjectIcon object={other} />}
      {other?.name ?? "Object unavailable"}
    </Other>
  );
}

/**
 * The related object offers no sorting or filter, since it is joined to the rows after the service
 * has returned the page.
 */
const columns: HeadCell<Relation>[] = [
  { id: "other", label: "Related object", renderItem: (relation) => <OtherObject relation={relation} /> },
  { id: "name", label: "Relation", sorting: true, filter: true },
  { id: "type", label: "Type", code: true, sorting: true, filter: true, secondary: true },
  {
    id: "create_time",
    label: "Created",
    date: true,
    sorting: true,
    filter: true,
    utcDays: true,
    secondary: true,
  },
];

/**
 * Built per object, because a new relation starts from the object whose tab is open.
 */
const actionsOf = (object: ContentObject): ListAction<Relation>[] => [
  {
    id: "newRelation",
    label: "New relation",
    icon: PlusIcon,
    place: "toolbar",
    tone: "main",
    run: () => openDialog((onClose) => <CreateRelationDialog object={object} onClose={onClose} />),
  },
  {
    id: "showObject",
    label: "Go to object",
    icon: ArrowSquareOutIcon,
    place: "row",
    opens: true,
    show: ({ other }) => other !== null,
    // `show` already hides this action without an other end; the check here narrows the type,
    // which the compiler can't learn from `show`.
    run: ({ other }) => other && showObject(other),
  },
  { ...deleteObjectAction, place: "row" },
];

/** What an object is related to, and what is related to it. */
export default function Relations({ object, wide }: DetailsTabProps) {
  const list = useList<Relation>({
    rowsPerPage: 100,
    load: (query) => loadRelations(object, columns, query),
  });
  useContentChange(list.reload, object.id);
  return (
    <PanelList
      wide={wide}
      list={list}
      headCells={columns}
      actions={actionsOf(object)}
      names={{ one: "relation", many: "relations" }}
      icon={ArrowsLeftRightIcon}
      emptyHint={
        hasMoreVersions(object)
          ? 'Each version has its own relations. "All versions" above the list shows the others.'
          : undefined
      }
      rowCollapseChildren={(relation) => <RelationFacts relation={relation} />}
    />
  );
}
