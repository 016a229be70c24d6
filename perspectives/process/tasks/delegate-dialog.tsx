import { Box, Button, Typography } from "@mui/material";
import { useState } from "react";
import { success } from "#base/result";
import { findGroupIdByName, getGroupMembers, type Task } from "#perspectives/process/services";
import { type AppContext, type User, useAppContext } from "#shell/context";
import { DialogFrame, StackedField, TextInput, useLoad } from "#shell/widgets";
import { isOwnTask } from "./completion.ts";

interface DelegateDialogProps {
  task: Task;
  /** False leaves the dialog open. */
  onDelegate(assignee: string): Promise<boolean>;
  onClose(): void;
}

/** Of more, one is found sooner by typing. */
const mostButtons = 50;

/** Asks to whom a task goes, and suggests the tenant's people and the members of its candidate groups. */
export function DelegateDialog({ task, onDelegate, onClose }: DelegateDialogProps) {
  const [assignee, setAssignee] = useState("");
  const people = useAppContext(peopleOf);
  const { data: candidates = [] } = useLoad(task.id, async () => success(await readCandidates(task)));
  const known = new Set(people.map(({ id }) => id));
  const others = candidates.filter((id) => !known.has(id));
  const isLong = candidates.length > mostButtons;
  const groups = task.candidateGroups.join(", ");
  const typed = assignee.trim();
  // People also know each other by their addresses, but tasks go by IDs.
  const user = people.find(({ id, email }) => isSameText(id, typed) || isSameText(email, typed))?.id ?? typed;
  const isUnknown = typed !== "" && people.length > 0 && !known.has(user) && !candidates.includes(user);
  const owner = task.owner || task.assignee;
  const returnsTo = isOwnTask({ assignee: owner }) ? "you" : owner;
  return (
    <DialogFrame
      open
      width="small"
      title={`Delegate ${task.name}`}
      onClose={onClose}
      main={{
        label: "Delegate",
        run: (dialog) => dialog.closeIf(onDelegate(user)),
        disabled: typed === "" || isUnknown,
      }}
    >
      <StackedField
        label="User"
        hint={
          isUnknown
            ? unknownUser(typed, people)
            : `The task returns to ${returnsTo} when this user resolves it.`
        }
      >
        {(field) => (
          <TextInput
            {...field}
            autoFocus
            value={assignee}
            suggestions={[
              ...people.map(({ id, email }) => ({ val: id, label: email })),
              ...others.map((id) => ({ val: id, label: id })),
            ]}
            onChange={setAssignee}
          />
        )}
      </StackedField>
      {candidates.length > 0 && (
        <Box sx={{ display: "flex", flexWrap: "wrap", gap: 1, mt: 3 }}>
          <Typography variant="caption" sx={{ width: "100%", color: "soft" }}>
            {isLong
              ? `Type to find one of the ${candidates.length} members of ${groups}.`
              : `Members of ${groups}`}
          </Typography>
          {!isLong &&
            candidates.map((user) => (
              <Button key={user} onClick={() => setAssignee(user)}>
                {user}
              </Button>
            ))}
        </Box>
      )}
    </DialogFrame>
  );
}

/** Many type a person's name, which mostly is a part of the address. */
function unknownUser(typed: string, people: readonly User[]): string {
  const words = typed.toLowerCase().split(/\s+/);
  const similar = people
    .map(({ id, email }) => email || id)
    .filter((address) => words.some((word) => word.length > 2 && address.toLowerCase().includes(word)));
  const hint = "No user has this ID or e-mail address.";
  return similar.length > 0 ? `${hint} Similar: ${similar.slice(0, 3).join(", ")}` : hint;
}

const isSameText = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();

/**
 * Everybody whom a task can go to, as far as that is known. Only administrators may list the tenant's users. Those of the
 * library serve as well if they have the same IDs, as the developer's own one shows.
 */
const peopleOf = ({ tenantUsers, cmsUsers, userId }: AppContext): User[] =>
  tenantUsers.length === 0 && cmsUsers.some(({ id }) => id === userId) ? cmsUsers : tenantUsers;

/** A group may be the subscription's or the tenant's. */
async function readCandidates({ candidateGroups, assignee }: Task): Promise<string[]> {
  const members = await Promise.all(
    candidateGroups.flatMap((name) =>
      [true, false].map(async (inApplication) => {
        const id = await findGroupIdByName(name, inApplication);
        return id === "" ? [] : getGroupMembers(id, inApplication);
      }),
    ),
  );
  const others = members
    .flat()
    .filter(({ type, id, email }) => type === "user" && ![id, email].includes(assignee));
  return [...new Set(others.map(({ id }) => id))];
}
