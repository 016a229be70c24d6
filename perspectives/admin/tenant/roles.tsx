import { IdentificationBadgeIcon } from "@phosphor-icons/react";
import { type HeadCell, ListScreen } from "#shell/widgets";
import { createEntryList, type Group, type Level, readGroup, searchFilter } from "./directory.ts";
import { Members } from "./members.tsx";

export const TenantRoles = () => <Roles level="tenant" />;

export const SubscriptionRoles = () => <Roles level="subscription" />;

const lists = {
  tenant: createEntryList("tenant", "roles", readGroup),
  subscription: createEntryList("subscription", "roles", readGroup),
};

const headCells: HeadCell<Group>[] = [
  { id: "name", label: "Name", ...searchFilter },
  { id: "description", label: "Description" },
];

/** The platform defines the roles; only their members can be changed. */
const Roles = ({ level }: { level: Level }) => (
  <ListScreen
    list={lists[level]}
    headCells={headCells}
    names={{ one: "role", many: "roles" }}
    icon={IdentificationBadgeIcon}
    details={(group) => ({
      icon: IdentificationBadgeIcon,
      title: group.name,
      tabs: [
        { label: "Members", content: <Members key={group.id} owner={{ level, resource: "roles", group }} /> },
      ],
    })}
  />
);
