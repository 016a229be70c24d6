import { UserIcon } from "@phosphor-icons/react";
import { useAppContext } from "#shell/context";
import { DeletionDialog, deleteAction, type HeadCell, ListTable } from "#shell/widgets";
import {
  createEntryList,
  deleteEntry,
  fullName,
  type Level,
  readUser,
  searchFilter,
  type User,
} from "./directory.ts";

export const TenantUsers = () => <Users level="tenant" />;

export const SubscriptionUsers = () => <Users level="subscription" />;

const lists = {
  tenant: createEntryList("tenant", "users", readUser),
  subscription: createEntryList("subscription", "users", readUser),
};

const headCells: HeadCell<User>[] = [
  { id: "email", label: "E-mail", ...searchFilter },
  { id: "firstName", label: "First name" },
  { id: "lastName", label: "Last name" },
  { id: "id", label: "ID", code: true, secondary: true },
];

const removals = {
  tenant: {
    verb: "Delete",
    consequence: "The user loses all subscriptions, groups and roles of the tenant.",
  },
  subscription: {
    verb: "Unsubscribe",
    consequence: "The user stays in the tenant, and loses the groups and roles of the subscription.",
  },
};

function Users({ level }: { level: Level }) {
  const list = lists[level];
  const ownId = useAppContext((appCtx) => appCtx.userId);
  const { verb, consequence } = removals[level];
  const remove = deleteAction<User>(
    (user, onClose) => (
      <DeletionDialog
        title={`${verb} ${user.email}`}
        verb={verb}
        onDelete={(dialog) => dialog.closeIf(deleteEntry(level, "users", user).finally(list.reload))}
        onClose={onClose}
      >
        <p>
          Are you sure you want to {verb.toLowerCase()} user: {user.email}
          {user.firstName && ` (${fullName(user)})`}?
        </p>
        <p>
          {consequence} {user.id === ownId && <strong>This is your own account.</strong>}
        </p>
      </DeletionDialog>
    ),
    verb,
  );
  return (
    <ListTable
      list={list}
      headCells={headCells}
      actions={[remove]}
      names={{ one: "user", many: "users" }}
      icon={UserIcon}
    />
  );
}
