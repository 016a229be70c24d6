/*
 * Shows the trait definitions in the common definition screen and adds a deletion to it. The list
 * loads its pages through `loadTraits`, which reads every row as a definition of the kind "trait".
 * Columns, list and actions are created once for the module, since none of them depends on the
 * component's state.
 */
import { TagIcon } from "@phosphor-icons/react";
import { definitionLists } from "#content/definitions";
import { loadPages, removeContent } from "#content/objects";
import { createList, DeletionDialog, deleteAction, type HeadCell } from "#shell/widgets";
import { type Definition, pathOf, readDefinition } from "./definition.ts";
import { createdColumn, DefinitionScreen, listOptions, nameColumns } from "./definition-screen.tsx";

const headCells: HeadCell<Definition>[] = [
  ...nameColumns,
  { id: "namespace", label: "Namespace", sorting: true, filter: true },
  { id: "active", label: "Active", boolean: true, filter: true },
  createdColumn,
];

/**
 * The path is the same for every query, so one loader is enough. The columns are the same ones the
 * screen shows.
 */
const loadTraits = loadPages(definitionLists.trait, headCells, (row) => readDefinition("trait", row));

const list = createList<Definition>({
  ...listOptions,
  load: (query) => loadTraits({ ...query, isAction: true }),
});

const actions = [
  deleteAction<Definition>((trait, onClose) => (
    <DeletionDialog
      title={`Delete trait ${trait.name}`}
      onDelete={(dialog) => dialog.closeIf(removeContent(pathOf(trait), 204))}
      onClose={onClose}
    >
      <p>Are you sure you want to delete the trait: {trait.display_name}?</p>
      <p>Its attributes and indexes are deleted with it.</p>
    </DeletionDialog>
  )),
];

/** The trait definitions: sets of attributes that any object can carry. */
export default function Traits() {
  return <DefinitionScreen kind="trait" icon={TagIcon} list={list} headCells={headCells} actions={actions} />;
}
