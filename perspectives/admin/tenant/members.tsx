/*
 * The members of a group or role are listed in the details panel, where they can be added and
 * removed. Members show under the names that came with them, and once a group is among them, the
 * tenant's group names are loaded to replace those. The add dialog loads the possible users or
 * groups of the chosen type, suggests them while the user types, and resolves the text to a
 * candidate before `onAdd` is called. Every add or removal ends with a reload of the list.
 */
import { Autocomplete, Box, OutlinedInput } from "@mui/material";
import { UsersIcon } from "@phosphor-icons/react";
import { useRef, useState } from "react";
import { type JsonRecord, readText } from "#base/json";
import { textMatcher } from "#base/names";
import { mapResult, type Result, success } from "#base/result";
import { useAppContext } from "#shell/context";
import {
  addAction,
  Choice,
  DeletionDialog,
  deleteAction,
  type FieldProps,
  FormDialog,
  firstMatches,
  type HeadCell,
  LoadStatus,
  PanelList,
  type RunningDialog,
  StackedField,
  StackedRow,
  useForm,
  useList,
  useLoad,
} from "#shell/widgets";
import { type Level, loadAllEntries } from "./directory.ts";
import {
  addMember,
  groupMember,
  loadMembers,
  type Member,
  memberName,
  type Owner,
  removeMember,
  userMember,
} from "./membership.ts";
import { nameGroups } from "./partitions.ts";

interface MemberRow {
  id: string;
  name: string;
  type: string;
  member: Member;
}

/**
 * Users and groups are numbered apart, so the type is part of the row id: "user 7" and "group 7"
 * remain two rows.
 */
const toRow = (member: Member): MemberRow => ({
  id: `${member.type} ${member.id}`,
  name: memberName(member),
  type: member.type,
  member,
});

/** The names of the tenant's groups by id, with the partition where another group has the same name. */
async function loadGroupNames(signal: AbortSignal): Promise<Result<Map<unknown, string>>> {
  // The tenant's groups are read whatever the owner's level is. `nameGroups` answers in the order
  // of its input, so names and ids are joined by index. The map's keys are the ids as the service
  // gave them, so a lookup must use the same type: 7 doesn't find "7".
  const groups = await loadAllEntries("tenant", "groups", signal);
  if (!groups.ok) return groups;
  const names = await nameGroups(groups.data);
  return success(new Map(groups.data.map(({ id }, index) => [id, names[index] ?? ""])));
}

/** The members of a group or role, in the details panel. */
export function Members({ owner }: { owner: Owner }) {
  const list = useList<MemberRow>({
    load: async ({ signal }) =>
      mapResult(await loadMembers(owner, signal), (all) => ({ rows: all.map(toRow) })),
  });
  // False until a first answer has arrived. The value is also the key of the load below, so the
  // step from "false" to "true" is what starts the reading of group names.
  const hasGroups = list.useState(
    ({ answer }) => !!answer?.ok && answer.data.rows.some(({ type }) => type === "group"),
  );
  // The members show before, since a tenant can have thousands of groups.
  const groupNames = useLoad(`${hasGroups}`, async (signal) =>
    hasGroups ? loadGroupNames(signal) : success(null),
  ).data;
  // The member's own name stands in while the group names load, when that load fails, and when the
  // group isn't among them.
  const nameOf = ({ name, type, member }: MemberRow) =>
    (type === "group" && groupNames?.get(member.id)) || name;
  const ownId = useAppContext((appCtx) => appCtx.userId);
  const headCells: HeadCell<MemberRow>[] = [
    { id: "name", label: "Member", renderItem: nameOf },
    { id: "type", label: "Type", maxWidth: 70 },
  ];
  // Both actions reload through `finally`, which keeps the answer for the dialog and also
  // refreshes the rows after a failed request, when the list may be out of date.
  const actions = [
    addAction(
      (onClose) => (
        <AddMemberDialog
          owner={owner}
          onAdd={(member) => addMember(owner, member).finally(list.reload)}
          onClose={onClose}
        />
      ),
      "Add member",
    ),
    deleteAction<MemberRow>(
      (row, onClose) => (
        <DeletionDialog
          title={`Remove ${nameOf(row)}`}
          verb="Remove"
          onDelete={(dialog) => dialog.closeIf(removeMember(owner, row.member).finally(list.reload))}
          onClose={onClose}
        >
          Are you sure you want to remove the {row.type} {nameOf(row)} from {owner.group.name}?{" "}
          {row.type === "user" && row.member.id === ownId && <strong>This is your own account.</strong>}
        </DeletionDialog>
      ),
      "Remove",
    ),
  ];
  return (
    <>
      {owner.group.description && (
        <Box component="p" sx={{ mt: 0, color: "soft" }}>
          {owner.group.description}
        </Box>
      )}
      <PanelList
        wide={false}
        list={list}
        headCells={headCells}
        actions={actions}
        names={{ one: "member", many: "members" }}
        icon={UsersIcon}
      />
    </>
  );
}

/** Where a new member is looked up: "user", or the level of a group. */
const sources: Record<Level, { val: string; label: string }[]> = {
  tenant: [
    { val: "user", label: "User" },
    { val: "tenant", label: "Group" },
  ],
  subscription: [
    { val: "user", label: "User" },
    { val: "subscription", label: "Subscription group" },
    { val: "tenant", label: "Tenant group" },
  ],
};

const noEntry = { name: "" };

/** E-mail addresses are the same in any case, and lists of people have them in all. */
const isSameName = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();

/** A user or group that can become a member. */
interface Candidate {
  /** What is typed to choose it. */
  label: string;
  /** Of a group, without its partition; "" for a user. */
  name: string;
  /**
   * As the service sent it; `userMember` and `groupMember` build the member from it.
   */
  row: JsonRecord;
}

/**
 * Users come from the owner's level, groups from the level that `source` names. For a subscription
 * role with the source "tenant", these are the tenant's groups. The cast holds because `sources`
 * offers nothing but "user" and the two levels.
 */
async function loadCandidates(
  level: Level,
  source: string,
  signal: AbortSignal,
): Promise<Result<Candidate[]>> {
  const isUser = source === "user";
  const rows = await loadAllEntries(isUser ? level : (source as Level), isUser ? "users" : "groups", signal);
  if (!rows.ok) return rows;
  // One label per row in the same order, which the mapping below relies on. Groups of equal name
  // get their labels from `nameGroups`, so that the user can choose between them.
  const labels = isUser ? rows.data.map(({ email }) => readText(email)) : await nameGroups(rows.data);
  return success(
    rows.data.map((row, index) => ({
      label: labels[index] ?? "",
      name: isUser ? "" : readText(row.name),
      row,
    })),
  );
}

/** The one that is meant by a typed text, which isn't empty. */
const findCandidate = (all: readonly Candidate[], typed: string): Candidate | undefined =>
  all.find(({ label }) => label === typed.trim()) ??
  all.find(({ name }) => name === typed.trim()) ??
  all.find(({ label }) => isSameName(label, typed));

/**
 * The dialog only picks a member; storing it and reloading the list are up to the caller's
 * `onAdd`.
 */
interface AddMemberDialogProps {
  owner: Owner;
  /** Answers true when the member is added. */
  onAdd(member: Member): Promise<boolean>;
  onClose(): void;
}

function AddMemberDialog({ owner, onAdd, onClose }: AddMemberDialogProps) {
  const { level, group } = owner;
  const [source, setSource] = useState("user");
  const isUser = source === "user";
  // Holds the promise of the latest load. `add` can await it, whereas `candidates` in its closure
  // would still show the state of the render in which it was made.
  const loading = useRef<Promise<Result<Candidate[]>>>(undefined);
  const candidates = useLoad(source, (signal) => {
    loading.current = loadCandidates(level, source, signal);
    return loading.current;
  });
  // An unknown user is refused, but an unknown group passes, because `add` can send a group by its
  // typed name alone. After a failed load nothing passes, not even a group's name.
  const check = (name: string) => {
    if (name.trim() === "") return isUser ? "Enter an e-mail address." : "Enter the name of a group.";
    if (candidates.status === "failed") return "The choices aren't loaded yet.";
    // While they load, adding waits for them.
    return isUser && candidates.data && !findCandidate(candidates.data, name)
      ? `No user of the ${level} has this address.`
      : undefined;
  };
  // The label and the check follow the chosen type, so they are made anew on each render.
  const form = useForm(noEntry, { name: { label: isUser ? "E-mail" : "Group name", required: true, check } });
  const add = async ({ name }: typeof noEntry, dialog: RunningDialog) => {
    const all = await loading.current;
    // An exact label wins, then an exact group name, then a label that differs only in case.
    // Typing "editors" thus finds "Editors" only when no label or name is spelled "editors".
    const found = all?.ok ? findCandidate(all.data, name)?.row : undefined;
    // The check may have passed while the candidates were still loading, so its conditions are
    // tested again after the wait. A group that wasn't found goes on to the next step.
    if (dialog.signal.aborted || !all?.ok || (isUser && !found)) return dialog.stay(() => form.leave("name"));
    // For a known group the plain name is sent, not the label, which may include a partition. An
    // unknown one goes under the typed text, trimmed. A missing user was turned away above, so the
    // `{}` only satisfies the types.
    const member = isUser
      ? userMember(found ?? {})
      : groupMember(readText(found?.name) || name.trim(), found);
    return dialog.closeIf(onAdd(member));
  };
  // An e-mail address makes no sense as a group name, nor the reverse, so the typed text is
  // dropped with the old type. The new `source` is the key of the load, which fetches the other
  // candidates.
  const choose = (chosen: string) => {
    setSource(chosen);
    form.discard();
  };
  // The suggestions pass through a `Set`, so a label that several rows share is offered once.
  // Before the candidates arrive the options are empty, and the field can already be typed in.
  return (
    <FormDialog
      form={form}
      width="small"
      title={`Add member to ${group.name}`}
      verb="Add"
      onSave={add}
      onClose={onClose}
    >
      <StackedField label="Type">
        {(field) => <Choice {...field} value={source} choices={sources[level]} onChange={choose} />}
      </StackedField>
      <StackedRow form={form} name="name">
        {(field) => (
          <SuggestingInput {...field} options={[...new Set(candidates.data?.map(({ label }) => label))]} />
        )}
      </StackedRow>
      <LoadStatus load={candidates} name="choices" skeleton />
    </FormDialog>
  );
}

/**
 * A text field with suggestions, whose text belongs to the form: `value` feeds both the selection
 * and the input, and typing or choosing reports back through `onChange`. With `freeSolo`, a text
 * that matches no option is kept. The remaining props go to the inner input element.
 */
function SuggestingInput({
  id,
  value,
  onChange,
  onBlur,
  error,
  options,
  ...labels
}: FieldProps<string> & { options: string[] }) {
  const [isOpen, setIsOpen] = useState(false);
  // If "Admin" is typed and both "Admin" and "Admin EU" match, the list stays open, since the
  // longer one may be meant. It is held shut only when a single match equals the text, apart from
  // case and outer blanks.
  const matches = options.filter(textMatcher(value.trim()));
  // A list that only repeats the text would lie over the buttons.
  const isComplete = matches.length === 1 && isSameName(matches[0] ?? "", value);
  return (
    <Autocomplete
      id={id}
      open={isOpen && !isComplete}
      onOpen={() => setIsOpen(true)}
      onClose={() => setIsOpen(false)}
      freeSolo
      disableClearable
      options={options}
      filterOptions={firstMatches}
      value={value}
      inputValue={value}
      onInputChange={(_, text) => onChange(text)}
      onBlur={onBlur}
      sx={{
        "& .MuiOutlinedInput-root": { p: 0 },
        "& .MuiOutlinedInput-root .MuiAutocomplete-input": { p: "6px 10px" },
      }}
      renderInput={({ slotProps }) => (
        <OutlinedInput
          {...slotProps.input}
          fullWidth
          autoFocus
          error={error}
          inputProps={{ ...slotProps.htmlInput, ...labels }}
        />
      )}
    />
  );
}
