import type { Directory } from "#sandbox/services/admin";
import {
  applications,
  organizations,
  type Person,
  partitions,
  people,
  type ServiceClient,
  type Subscription,
  subscriptions,
  tenants,
} from "#sandbox/tenant";

/** A client of a realm. In a tenant it stands for a subscription. */
export interface Client extends ServiceClient {
  subscription?: Subscription;
}

/** An authentication realm: a tenant, an organization, or the directory of all people. */
export interface Realm {
  /** Its path prefix, such as "/tenants/nordwind-dev". Its tokens are valid in no other realm. */
  path: string;
  name: string;
  clients: Client[];
  /** Repository groups that a sign-in may ask for. */
  partitionIds: string[];
  /** Who may sign in through a client. */
  peopleOf(client: Client): Person[];
}

export function tenantRealm(id: string, directory: Directory): Realm | undefined {
  const tenant = tenants.find((one) => one.id === id);
  if (!tenant) return undefined;
  return {
    path: `/tenants/${id}`,
    name: tenant.displayName,
    clients: subscriptions
      .filter(({ tenantId }) => tenantId === id)
      .flatMap((subscription) => clientsOf(subscription).map((client) => ({ ...client, subscription }))),
    partitionIds: partitions.filter(({ tenantId }) => tenantId === id).map((partition) => partition.id),
    peopleOf: ({ subscription }) =>
      directory
        .people({ tenantId: id, subscriptionId: subscription?.id })
        .filter(({ status }) => status === "ACTIVE"),
  };
}

export function organizationRealm(id: string): Realm | undefined {
  const organization = organizations.find((one) => one.id === id);
  if (!organization) return undefined;
  return {
    path: `/organizations/${id}`,
    name: organization.companyName,
    clients: organization.serviceClients,
    partitionIds: [],
    peopleOf: () => people.filter((person) => organization.people.includes(person.id)),
  };
}

/** The realm for users who don't know their organization yet. */
export const directoryRealm: Realm = {
  path: "",
  name: "Developer directory",
  clients: [{ consumerKey: "MIRN", confidential: false }],
  partitionIds: [],
  peopleOf: () => people.filter(({ id }) => organizations.some((one) => one.people.includes(id))),
};

function clientsOf({ applicationId }: Subscription): ServiceClient[] {
  return applications.find(({ id }) => id === applicationId)?.serviceClients ?? [];
}
