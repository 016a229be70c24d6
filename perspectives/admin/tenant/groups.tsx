/*
 * Groups of the tenant or of its subscription are listed, created, edited and deleted here, with
 * the members of the selected group beside them. Both levels run through the same components, and
 * `level` picks the list and the service path. The two lists live at module level, so the
 * functions that write to the service can reload them without a component. Creating and changing a
 * group reload the list and notify the user themselves, while the deletion dialog attaches its own
 * reload.
 */
import { UsersThreeIcon } from "@phosphor-icons/react";
import { readRecord, readText } from "#base/json";
import { mapResult, type Result } from "#base/result";
import { notify } from "#shell/context";
import { createListed, expectJson, request, serviceRequest } from "#shell/net";
import {
  addAction,
  DeletionDialog,
  deleteAction,
  editAction,
  FormDialog,
  type FormFields,
  type HeadCell,
  LinesInput,
  ListScreen,
  LoadStatus,
  requiredText,
  StackedRow,
  saveChanges,
  TextInput,
  useForm,
  useLoad,
} from "#shell/widgets";
import {
  createEntryList,
  deleteEntry,
  entryPath,
  expectEntries,
  type Group,
  type Level,
  loadAllEntries,
  readGroup,
  scopePath,
  searchFilter,
} from "./directory.ts";
import { Members } from "./members.tsx";
import { loadMembers } from "./membership.ts";
import { loadPartitionName } from "./partitions.ts";

export const TenantGroups = () => <Groups level="tenant" />;

export const SubscriptionGroups = () => <Groups level="subscription" />;

/**
 * One list per level, made once when the module loads. The screen, the dialogs and the write
 * functions must all use the same object, or a reload would not reach the rows on display.
 */
const lists = {
  tenant: createEntryList("tenant", "groups", readGroup),
  subscription: createEntryList("subscription", "groups", readGroup),
};

const columns: HeadCell<Group>[] = [
  { id: "name", label: "Name", ...searchFilter },
  { id: "description", label: "Description" },
];

/**
 * Shown for the tenant only; `Groups` leaves it out for a subscription.
 */
const partitionColumn: HeadCell<Group> = {
  id: "partitionId",
  label: "Partition",
  // A group that no identity provider supplies has "" here, so its cell stays empty and no name is
  // looked up.
  renderItem: ({ partitionId }) => partitionId && <PartitionName id={partitionId} />,
};

function Groups({ level }: { level: Level }) {
  return (
    <ListScreen<Group, undefined>
      list={lists[level]}
      headCells={level === "tenant" ? [...columns, partitionColumn] : columns}
      names={{ one: "group", many: "groups" }}
      icon={UsersThreeIcon}
      actions={[
        addAction((onClose) => <GroupDialog level={level} group={readGroup({})} onClose={onClose} />),
        editAction((group, onClose) => <GroupDialog level={level} group={group} onClose={onClose} />),
        deleteAction((group, onClose) => <DeleteGroupDialog level={level} group={group} onClose={onClose} />),
      ]}
      details={(group) => ({
        icon: UsersThreeIcon,
        title: group.name,
        tabs: [
          {
            label: "Members",
            content: <Members key={group.id} owner={{ level, resource: "groups", group }} />,
          },
        ],
      })}
    />
  );
}

/** The id stands in until the name is known. */
const PartitionName = ({ id }: { id: string }) => useLoad(id, () => loadPartitionName(id)).data ?? id;

interface GroupDialogProps {
  level: Level;
  group: Group;
  onClose(): void;
}

const fields: FormFields<Group> = { name: requiredText("Name"), description: { label: "Description" } };

/**
 * Both creating and changing a group read their answer with this: a body without an `id` becomes
 * null and not a group.
 */
const expected = expectJson((body) => (readText(body.id) ? readRecord(body) : null));

/**
 * `createListed` gets the request together with a way to list the groups that match the name. An
 * empty description is left out of the request. On failure this returns false without touching the
 * list or notifying; on success the reload runs in the background and the dialog needn't wait for
 * it.
 */
async function createGroup(
  level: Level,
  { name, description }: Group,
  signal: AbortSignal,
): Promise<boolean> {
  const path = `${scopePath(level)}/groups`;
  const created = await createListed({
    request: serviceRequest("post", path, {
      data: { name, ...(description && { description }) },
      isAction: true,
    }),
    expected,
    path: `${path}?searchValue=${encodeURIComponent(name)}`,
    rows: expectEntries("groups"),
    signal,
  });
  if (!created) return false;
  void lists[level].reload();
  notify("success", `Created the group ${name}.`);
  return true;
}

/** A group as it is stored now; null if it is gone. */
async function readStoredGroup(level: Level, id: Group["id"]): Promise<Result<Group | null>> {
  // This signal is never aborted, so closing the dialog doesn't stop the read. `loadAllEntries`
  // leaves the reporting of a failure to its caller, hence the notification after it.
  const all = await loadAllEntries(level, "groups", new AbortController().signal);
  if (!all.ok) notify("error", all.reason);
  // The ids are compared strictly. That works for the numeric ids of subscription groups because
  // `readGroup` keeps a number as a number; turned into text, 7 would not equal "7" and the group
  // would seem gone.
  return mapResult(all, (rows) => rows.map(readGroup).find((group) => group.id === id) ?? null);
}

/** Stores what differs from what the user `began` with. */
async function changeGroup(level: Level, began: Group, edited: Group, signal: AbortSignal): Promise<boolean> {
  const saved = await saveChanges({
    name: began.name,
    original: began,
    edited,
    fields,
    // The id comes from `began`, since the form edits only the name and the description.
    read: () => readStoredGroup(level, began.id),
    // With "" entered and "Staff" in `latest`, the request carries an empty description; with ""
    // in both, it carries only the name.
    async write({ name, description }, latest) {
      // A description that was emptied is sent as "".
      const data = { name, ...((description || latest.description) && { description }) };
      const change = serviceRequest("put", entryPath(level, "groups", began), { data, isAction: true });
      const { ok } = await request(change, expected);
      // The list is reloaded whether or not the change went through, so that it shows what the
      // service now has.
      void lists[level].reload();
      return ok;
    },
    signal,
    onStale: lists[level].reload,
  });
  if (saved) notify("success", "Successfully updated");
  return saved;
}

function GroupDialog({ level, group, onClose }: GroupDialogProps) {
  const form = useForm(group, fields);
  // The add action passes `readGroup({})`, whose id is "". The strict comparison matters, as a
  // numeric id of 0 still counts as an existing group.
  const isNew = group.id === "";
  return (
    <FormDialog
      form={form}
      width="small"
      title={isNew ? `Create ${level} group` : `Edit ${group.name}`}
      verb={isNew ? "Create" : "Save"}
      onSave={(values, { signal, closeIf }) => {
        // The service tells a name from the same one with a blank behind it, as it comes from a spreadsheet.
        const entered = { ...values, name: values.name.trim() };
        return closeIf(
          isNew ? createGroup(level, entered, signal) : changeGroup(level, form.began, entered, signal),
        );
      }}
      onClose={onClose}
    >
      <StackedRow form={form} name="name">
        {(field) => <TextInput {...field} autoFocus />}
      </StackedRow>
      <StackedRow form={form} name="description">
        {(field) => <LinesInput {...field} />}
      </StackedRow>
    </FormDialog>
  );
}

/**
 * The members are loaded only to tell the user how many lose their rights. `count` stays undefined
 * while they load or when that fails, and then neither sentence about members appears. `finally`
 * passes on the answer of `deleteEntry` and reloads the list even after a failure.
 */
function DeleteGroupDialog({ level, group, onClose }: GroupDialogProps) {
  const { name, description } = group;
  const members = useLoad(name, (signal) => loadMembers({ level, resource: "groups", group }, signal));
  const count = members.data?.length;
  return (
    <DeletionDialog
      title={`Delete ${name}`}
      onDelete={(dialog) => dialog.closeIf(deleteEntry(level, "groups", group).finally(lists[level].reload))}
      onClose={onClose}
    >
      <p>
        Are you sure you want to delete the {level} group: {name}
        {description && ` (${description})`}?
      </p>
      <LoadStatus load={members} name="members" skeleton />
      {count === 0 && <p>It has no members.</p>}
      {count !== undefined && count > 0 && (
        <p>
          {count === 1 ? "Its member loses" : `Its ${count} members lose`} the rights that the group gives.
        </p>
      )}
    </DeletionDialog>
  );
}
