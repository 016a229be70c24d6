import { Box, Button } from "@mui/material";
import { BracketsCurlyIcon, type Icon, PencilSimpleIcon, ShieldCheckIcon } from "@phosphor-icons/react";
import { type ComponentType, useEffect, useRef, useState } from "react";
import { AclAssignDialog } from "#content/acls";
import { clearDefinitionCache, isBaseType } from "#content/attributes";
import { importAction, type SchemaKind } from "#content/definitions";
import { useContentChange } from "#content/objects";
import { clearSearchAttributes } from "#perspectives/content/search";
import {
  addAction,
  besideWidePanel,
  DetailsPanel,
  DialogFrame,
  EditorGroupContext,
  type HeadCell,
  type List,
  type ListAction,
  ListTable,
  openDialog,
  type RowAction,
} from "#shell/widgets";
import { CreateDefinitionDialog } from "./create-definition-dialog.tsx";
import type { Definition } from "./definition.ts";
import { DefinitionEditor } from "./definition-editor.tsx";
import { DefinitionJson, type DefinitionProps, Information, Loaded } from "./definition-views.tsx";

export const nameColumns: HeadCell<Definition>[] = [
  { id: "system_name", label: "System name", sorting: true, filter: true },
  { id: "name", label: "Name", secondary: true, sorting: true, filter: true },
  { id: "display_name", label: "Display name", sorting: true, filter: true, filterFunc: "lower" },
];

export const createdColumn: HeadCell<Definition> = {
  id: "create_time",
  label: "Created",
  date: true,
  utcDays: true,
  secondary: true,
  sorting: true,
  filter: true,
};

/** The newest first, so that a new definition shows at once. */
export const listOptions = { rowKey: "system_name", sort: "create_time", order: "desc" } as const;

export const definitionRefusal = ({ system_name }: Definition): string | undefined =>
  isBaseType(system_name) ? "It belongs to the platform" : undefined;

/** An action that shows a view of the definition in a dialog. */
export const viewDefinitionAction = (
  action: Pick<RowAction<Definition>, "id" | "label" | "icon">,
  View: ComponentType<DefinitionProps>,
): RowAction<Definition> => ({
  ...action,
  place: "menu",
  run: (row) =>
    openDialog((onClose) => (
      <DialogFrame open title={`${action.label} of ${row.name}`} closeLabel="Close" onClose={onClose}>
        <Loaded row={row} View={View} />
      </DialogFrame>
    )),
});

const assignAcl: RowAction<Definition> = {
  id: "assignAcl",
  label: "Assign ACL",
  icon: ShieldCheckIcon,
  place: "row",
  run: ({ kind, system_name }) =>
    openDialog((onClose) => (
      <AclAssignDialog target={{ mode: `${kind}Definition`, systemName: system_name }} onClose={onClose} />
    )),
};

interface DefinitionScreenProps {
  kind: SchemaKind;
  icon: Icon;
  list: List<Definition>;
  headCells: readonly HeadCell<Definition>[];
  /** The actions that only this kind has. */
  actions: readonly RowAction<Definition>[];
}

/** A list of types or traits. The panel beside it shows the selected one, and widens to edit it. */
export function DefinitionScreen({ kind, icon, list, headCells, actions }: DefinitionScreenProps) {
  useContentChange(list.reload);
  // Other screens must read again what may be changed here.
  useEffect(() => {
    clearDefinitionCache();
    clearSearchAttributes();
  }, []);
  const row = list.useState((state) => state.selectedRow);
  const [isEditing, setIsEditing] = useState(false);
  if (isEditing && (!row || definitionRefusal(row))) setIsEditing(false);
  const screen = useRef<HTMLElement>(null);
  // The button that began or ended the editing has gone, and the focus with it.
  useEffect(() => {
    const selector = isEditing ? "aside input" : "[role=grid] [aria-selected=true]";
    if (document.activeElement === document.body)
      screen.current?.querySelector<HTMLElement>(selector)?.focus();
  }, [isEditing]);
  const edit: RowAction<Definition> = {
    id: "editObject",
    label: "Edit",
    icon: PencilSimpleIcon,
    place: "row",
    opens: true,
    off: definitionRefusal,
    run: () => setIsEditing(true),
  };
  const buttons = (shown: Definition) =>
    [edit, assignAcl].map(({ id, label, icon: ActionIcon, off, run }) => (
      <Button
        key={id}
        startIcon={<ActionIcon size={16} />}
        disabled={off?.(shown) !== undefined}
        onClick={() => run(shown)}
      >
        {label}
      </Button>
    ));
  const all: ListAction<Definition>[] = [
    importAction(kind),
    addAction((onClose) => <CreateDefinitionDialog kind={kind} onClose={onClose} />),
    edit,
    assignAcl,
    viewDefinitionAction(
      { id: "getDefinition", label: "Definition", icon: BracketsCurlyIcon },
      DefinitionJson,
    ),
    ...actions,
  ];
  return (
    <Box ref={screen} sx={{ display: "flex", flex: 1, minWidth: 0 }}>
      <Box sx={{ display: "flex", minWidth: 0, ...(isEditing ? besideWidePanel : { flex: 1 }) }}>
        <ListTable
          list={list}
          headCells={headCells}
          actions={all}
          names={{ one: kind, many: `${kind}s` }}
          icon={icon}
          emptyHint="Add one, or import it as JSON."
        />
      </Box>
      <EditorGroupContext value={list.details}>
        {row && isEditing && (
          <DefinitionEditor key={row.system_name} row={row} icon={icon} onClose={() => setIsEditing(false)} />
        )}
      </EditorGroupContext>
      {row && !isEditing && (
        <DetailsPanel
          icon={icon}
          title={row.name}
          actions={buttons(row)}
          tabs={[
            { label: "Information", content: <Loaded row={row} View={Information} /> },
            { label: "Definition", content: <Loaded row={row} View={DefinitionJson} /> },
          ]}
          onClose={() => list.select(null)}
        />
      )}
    </Box>
  );
}
