/*
 * Draws the editor of the model's and the instances' grants as a controlled component: it holds no
 * state, and each action hands a complete new state to `onChange`. The active tab picks one of two
 * lists, which the list editor shows as a table. The picker or name field adds grants to that
 * list, and the permissions grid changes the role of the selected one. Edits copy the state
 * instead of changing it, so that the owner can tell by identity which items are new.
 */
import { readText } from "#base/json";
import { addItem, type Column, type EditedList, ListEditor, TabStrip } from "#modelers/kit";
import { type Grant, type ListType, nameOf, roleOf } from "./access-lists.ts";
import { GroupNameInput, GroupPicker } from "./group-picker.tsx";
import { PermissionsComponent, roles } from "./permissions-grid.tsx";

export interface AclEditorOptions {
  /**
   * Stored as the type of each added assignment; it also chooses the wording of the column and the
   * inputs.
   */
  readonly roleAssignmentType: "group" | "user";
  /** The URL of an extra stylesheet; may be empty. */
  readonly aclCustomCSS: string;
  /** False: names are typed instead of picked from the host's list. */
  readonly showAclDropdown: boolean;
}

/**
 * Holds both lists under their list types, so a tab's id is also the key of its list.
 */
export interface AclEditorState extends Readonly<Record<ListType, EditedList<Grant>>> {
  readonly activeTab: ListType;
}

interface Props {
  readonly options: AclEditorOptions;
  readonly state: AclEditorState;
  onChange(state: AclEditorState): void;
}

const tabs = [
  { id: "model", title: "Model" },
  { id: "instance", title: "Instances" },
] as const;

/**
 * Orders roles by their privileges instead of by name: read is 0 and administer 4. A missing or
 * unknown role gives -1 and sorts before read.
 */
const rankOf = (grant: Grant) => roles.findIndex(({ name }) => name === roleOf(grant));

/** One tab for each access list: its grants, and the permissions of the selected one. */
export function AclComponent({ options, state, onChange }: Props) {
  const { aclCustomCSS, roleAssignmentType, showAclDropdown } = options;
  const { activeTab } = state;
  const list = state[activeTab];
  // Replaces the list of the open tab and keeps the other one as the same object.
  const setList = (next: EditedList<Grant>) => onChange({ ...state, [activeTab]: next });
  // Compares by the stored id, since two assignees may have the same name.
  const grantedIds = new Set(list.items.map(({ assignment }) => readText(assignment.id)));
  const addGroup = (id: string, name: string) => {
    // Adding an id that is already in the list does nothing. This matters for typed names, which
    // no picker has filtered. The role starts empty, and `findAccessError` reports the grant until
    // one is chosen.
    if (!grantedIds.has(id))
      setList(addItem(list, { assignment: { role: "", type: roleAssignmentType, id, name } }));
  };
  const columns: Column<Grant>[] = [
    {
      title: roleAssignmentType === "user" ? "User" : "Group",
      render: nameOf,
      compare: (a, b) => nameOf(a).localeCompare(nameOf(b)),
    },
    {
      title: "Role",
      render: (grant) => roleOf(grant) || "No role",
      compare: (a, b) => rankOf(a) - rankOf(b),
    },
  ];
  return (
    <>
      {aclCustomCSS && <link rel="stylesheet" href={aclCustomCSS} />}
      <TabStrip<ListType>
        tabs={tabs}
        active={activeTab}
        label="Access lists"
        onChange={(tab) => onChange({ ...state, activeTab: tab, [tab]: { ...state[tab], selected: 0 } })}
      />
      <ListEditor
        key={activeTab}
        label={`Access to ${activeTab === "model" ? "the model" : "the instances"}`}
        list={list}
        columns={columns}
        confirmRemoval={{
          text: "Group permissions will be permanently revoked and it can not be undone.",
          confirmLabel: "Revoke",
        }}
        emptyText="Please select a group to start the configuration"
        renderDetails={(grant, setGrant) => (
          <PermissionsComponent
            assignee={nameOf(grant)}
            selectedRole={roleOf(grant)}
            updateRole={(role) => setGrant({ ...grant, assignment: { ...grant.assignment, role } })}
          />
        )}
        onChange={setList}
      >
        {showAclDropdown ? (
          <GroupPicker type={activeTab} noun={roleAssignmentType} grantedIds={grantedIds} onAdd={addGroup} />
        ) : (
          <GroupNameInput noun={roleAssignmentType} onAdd={addGroup} />
        )}
      </ListEditor>
    </>
  );
}
