/*
 * Edits who has access to the model and to its instances, one list at a time behind two tabs. The
 * component keeps no state: edits, added grants and tab changes all leave through `onChange` as a
 * new draft. The list editor is keyed by the shown list, so a change of tab starts a new one and
 * nothing it holds is carried over to the other list.
 */
import { readText } from "#base/json";
import type { FormProps } from "#modelers/frame";
import { addItem, type Column, type EditedList, ListEditor, TabStrip } from "#modelers/kit";
import { type Grant, type ListType, nameOf, roleOf } from "./access-lists.ts";
import { GroupChoice, GroupName } from "./group-choice.tsx";
import { RoleGrid } from "./role-grid.tsx";
import { roles } from "./roles.ts";

/** The grants of both lists, as they are edited. */
export interface AccessDraft extends Readonly<Record<ListType, EditedList<Grant>>> {
  /**
   * Part of the draft, so that a refused save can open the tab that has the problem.
   */
  readonly shown: ListType;
}

const tabs = [
  { id: "model", title: "Model" },
  { id: "instance", title: "Instances" },
] as const;

/**
 * An empty or unknown role gives -1 and sorts before "read" at 0; "administer" is 4.
 */
const levelOf = (grant: Grant) => roles.findIndex(({ name }) => name === roleOf(grant));

export function AccessListsForm({ draft, entry, onChange }: FormProps<AccessDraft>) {
  const { aclCustomCSSURL, roleAssignmentType = "group", showAclDropdown } = entry.config;
  const { shown } = draft;
  // Replaces the shown list only; the edits of the other stay in the draft.
  const change = (list: EditedList<Grant>) => onChange({ ...draft, [shown]: list });
  const list = draft[shown];
  // Keyed by id and not by name, as two groups may share a name.
  const taken = new Set(list.items.map(({ assignment }) => readText(assignment.id)));
  const add = (id: string, name: string) => {
    if (taken.has(id)) return;
    // The role is empty until one is chosen in the grid, and saving is refused until then. Without
    // a `list` place, the grant is stored in the first list of its type.
    const assignment = { role: "", type: roleAssignmentType, id, name };
    change(addItem(list, { assignment }));
  };
  const columns: Column<Grant>[] = [
    {
      title: roleAssignmentType === "user" ? "User" : "Group",
      show: nameOf,
      compare: (a, b) => nameOf(a).localeCompare(nameOf(b)),
    },
    {
      title: "Role",
      show: (grant) => roleOf(grant) || "No role",
      compare: (a, b) => levelOf(a) - levelOf(b),
    },
  ];
  return (
    <div id="acl-modeler">
      {aclCustomCSSURL && <link rel="stylesheet" href={aclCustomCSSURL} />}
      <TabStrip<ListType>
        tabs={tabs}
        active={shown}
        label="Access lists"
        onOpen={(id) => onChange({ ...draft, shown: id })}
      />
      <ListEditor
        key={shown}
        label={`Who has access to ${shown === "model" ? "the model" : "the instances"}`}
        list={list}
        columns={columns}
        removal={{
          text: "Group permissions will be permanently revoked and it can not be undone.",
          yes: "Revoke",
        }}
        hint="Please select a group to start the configuration"
        details={(grant, onGrant) => (
          <RoleGrid
            name={nameOf(grant)}
            role={roleOf(grant)}
            onChange={(role) => onGrant({ ...grant, assignment: { ...grant.assignment, role } })}
          />
        )}
        onChange={change}
      >
        {showAclDropdown ? (
          <GroupChoice type={shown} kind={roleAssignmentType} taken={taken} onAdd={add} />
        ) : (
          <GroupName kind={roleAssignmentType} onAdd={add} />
        )}
      </ListEditor>
    </div>
  );
}
