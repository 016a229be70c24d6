/** The organizations, tenants, people and groups of the sample platform. All sample data refers to these ids. */

export interface Organization {
  /**
   * Tenants and applications point here through their `organizationId`. Nothing checks these links
   * at run time, so renaming an organization means changing each reference by hand.
   */
  id: string;
  companyName: string;
  /** Code of the region whose servers hold the organization. */
  region: string;
  /**
   * Separate from the clients of its applications, which sit in `Application.serviceClients`.
   * Finding a client by its key therefore takes a look at both lists.
   */
  serviceClients: ServiceClient[];
  /** Ids of the people who may sign in to it. */
  people: string[];
}

/** An OAuth client. A confidential one has a secret; a public one signs in by PKCE. */
export interface ServiceClient {
  /**
   * The sample keys differ across all organizations and applications, so a key alone identifies
   * one client. Keep it so when adding one.
   */
  consumerKey: string;
  confidential: boolean;
  /**
   * Present in the samples exactly where `confidential` is true. The type doesn't tie the two
   * together, so a confidential client without a secret would still compile.
   */
  secret?: string;
}

/**
 * Owned by one organization and reached by tenants through a `Subscription`. In the samples, the
 * tenant and the application of a subscription belong to the same organization.
 */
export interface Application {
  id: string;
  name: string;
  organizationId: string;
  serviceClients: ServiceClient[];
}

export interface Tenant {
  id: string;
  displayName: string;
  /**
   * The only link between a tenant and its organization; `Organization` holds no list of tenants,
   * so they are found by filtering on this id.
   */
  organizationId: string;
}

/**
 * A tenant's subscription to an application. Its id is the access token's `contract_id`; all content belongs
 * to one.
 */
export interface Subscription {
  id: string;
  tenantId: string;
  applicationId: string;
}

/**
 * A part of one tenant. Groups join it by `partitionId`, and their names need to be unique only
 * inside it.
 */
export interface Partition {
  id: string;
  tenantId: string;
  name: string;
  providerName?: string;
}

export interface Person {
  /**
   * Derived from the name by `person`, and used as the key in `Organization.people`, `subscribers`
   * and `members`. Correcting a name in `people` changes the id, and the references have to
   * follow.
   */
  id: string;
  email: string;
  firstName: string;
  lastName: string;
  title: string;
  /**
   * A pending person still has an entry in `subscribers` and `members`: w.kamau and f.brandt are
   * in group 7105 although their invitations are open.
   */
  status: "ACTIVE" | "INVITATION_PENDING";
}

/** A group or role of a tenant or, with `subscriptionId`, of one of its subscriptions. */
export interface Group {
  /**
   * Serves as the key in `members`, which covers groups and roles alike, so an id must be unique
   * across both lists. Object keys are texts, so the number 7101 finds the entry written as
   * `7101`, and so would the text "7101".
   */
  id: string | number;
  name: string;
  description: string;
  tenantId: string;
  /**
   * Narrows the group to one subscription. `tenantId` is set in that case too, so a filter on the
   * tenant alone also returns the groups of its subscriptions.
   */
  subscriptionId?: string;
  /**
   * Left out for a group that lies in no partition. Names may repeat across this border: "experts"
   * exists once without a partition and once in `nw-partners`.
   */
  partitionId?: string;
}

/** The subscription that the app uses by default. It has the sample content. */
export const mainSubscription: Subscription = {
  id: "nw-claims-dev",
  tenantId: "nordwind-dev",
  applicationId: "claims",
};

/** Nearly empty: where the migration tool copies to. */
export const secondSubscription: Subscription = {
  id: "nw-claims-test",
  tenantId: "nordwind-test",
  applicationId: "claims",
};

/**
 * The main subscription must stay first: `roles` skips the first entry and generates an admin role
 * for each of the others. With another order, the main one would get a second `application_admin`
 * and the one moved to the front none.
 */
export const subscriptions: Subscription[] = [
  mainSubscription,
  secondSubscription,
  { id: "nw-archive-dev", tenantId: "nordwind-dev", applicationId: "archive" },
  { id: "ms-orders", tenantId: "maris-orders", applicationId: "orders" },
];

/**
 * The same person may belong to several organizations; m.keller is in all three. The last one has
 * neither a tenant nor an application here, only a confidential client.
 */
export const organizations: Organization[] = [
  {
    id: "nordwind",
    companyName: "Nordwind Insurance",
    region: "eu-1",
    serviceClients: [
      { consumerKey: "nordwind-service", confidential: true, secret: "nordwind-service-secret" },
      { consumerKey: "nordwind-organization", confidential: false },
    ],
    people: ["m.keller", "p.raman", "o.marsh"],
  },
  {
    id: "maris",
    companyName: "Maris Seafood Trading",
    region: "us",
    serviceClients: [{ consumerKey: "maris-organization", confidential: false }],
    people: ["m.keller", "p.raman"],
  },
  {
    id: "halden",
    companyName: "Halden Freight",
    region: "eu",
    serviceClients: [{ consumerKey: "halden-service", confidential: true, secret: "halden-service-secret" }],
    people: ["m.keller"],
  },
];

/**
 * Each application has a public console client, while only `claims` also has a confidential one.
 * The ids are what `Subscription.applicationId` refers to.
 */
export const applications: Application[] = [
  {
    id: "claims",
    name: "Claims",
    organizationId: "nordwind",
    serviceClients: [
      { consumerKey: "claims-console", confidential: false },
      { consumerKey: "claims-service", confidential: true, secret: "claims-service-secret" },
    ],
  },
  {
    id: "archive",
    name: "Policy archive",
    organizationId: "nordwind",
    serviceClients: [{ consumerKey: "archive-console", confidential: false }],
  },
  {
    id: "orders",
    name: "Orders",
    organizationId: "maris",
    serviceClients: [{ consumerKey: "orders-console", confidential: false }],
  },
];

/**
 * A new tenant also needs an admin role: `roles` names the tenants in a list of its own and
 * doesn't read this one.
 */
export const tenants: Tenant[] = [
  { id: "nordwind-dev", displayName: "Nordwind Development", organizationId: "nordwind" },
  { id: "nordwind-test", displayName: "Nordwind Test", organizationId: "nordwind" },
  { id: "maris-orders", displayName: "Maris Orders", organizationId: "maris" },
];

export const partitions: Partition[] = [
  { id: "nw-partners", tenantId: "nordwind-dev", name: "partners", providerName: "Nordwind Partners" },
];

/** All people of the main tenant. Sample passwords are the same for everyone. */
export const people: Person[] = [
  person("Miriam", "Keller", "Developer"),
  person("Amara", "Okafor", "Claims clerk"),
  person("Jonas", "Lindqvist", "Claims clerk"),
  person("Samir", "Haddad", "Motor expert"),
  person("Ines", "Duarte", "Head of claims"),
  person("Tobias", "Brenner", "Payout approver"),
  person("Yuki", "Tanaka", "Fraud analyst"),
  person("Oliver", "Marsh", "Platform operator"),
  person("Clara", "Vogel", "Records manager"),
  person("Mateusz", "Zielinski", "Claims clerk"),
  person("Leila", "Farhadi", "Claims clerk"),
  person("Henrik", "Solberg", "Property expert"),
  person("Priya", "Raman", "Developer"),
  person("Daniel", "Osei", "Payout approver"),
  person("Freya", "Nilsen", "Legal counsel"),
  person("Marco", "Bellini", "Workshop partner"),
  person("Anna", "Petrova", "Claims clerk"),
  person("Lukas", "Steiner", "Auditor"),
  person("Grace", "Mbeki", "Customer service"),
  person("Pavel", "Novak", "Customer service"),
  person("Sofia", "Lindgren", "Claims clerk"),
  person("Emre", "Aydin", "Workshop partner"),
  person("Hannah", "Weiss", "Policy manager"),
  person("Carlos", "Mendes", "Policy manager"),
  person("Noor", "Rahimi", "Data protection officer"),
  person("Erik", "Johansen", "Finance clerk"),
  person("Julia", "Roth", "Finance clerk"),
  person("Thomas", "Albers", "Claims clerk"),
  person("Wanjiru", "Kamau", "Trainee", "INVITATION_PENDING"),
  person("Felix", "Brandt", "Trainee", "INVITATION_PENDING"),
];

/** The password of every sample person, for clients that sign in without a page. */
export const samplePassword = "sandbox";

/**
 * People who don't use the main subscription. h.weiss and c.mendes appear in the archive's list
 * instead, and n.rahimi in none, yet all three stay members of the tenant. The ids must match
 * those that `person` builds, as a misspelled one would filter out nobody and raise no error. Of
 * the 30 people, 27 remain.
 */
const absent = ["h.weiss", "c.mendes", "n.rahimi"];

/** Ids of the people who use a subscription, by its id. */
export const subscribers: Record<string, string[]> = {
  "nw-claims-dev": people.map(({ id }) => id).filter((id) => !absent.includes(id)),
  "nw-claims-test": ["m.keller", "p.raman", "o.marsh", "a.okafor"],
  "nw-archive-dev": ["m.keller", "c.vogel", "l.steiner", "h.weiss", "c.mendes"],
  "ms-orders": ["m.keller", "p.raman"],
};

/** The author of records that the system created. */
export const systemAccount = { id: "system", email: "system" };

/**
 * Spread into the entries of `groups` and `roles` to give them the main tenant. An entry for a
 * subscription of the same tenant, such as 7201, adds its own `subscriptionId`.
 */
const dev = { tenantId: mainSubscription.tenantId };
const claims = { ...dev, subscriptionId: mainSubscription.id };
/**
 * Written by hand and not derived from the titles in `people`: whoever is added there as "Claims
 * clerk" gets into group 7101 only by being listed here as well.
 */
const clerks = ["a.okafor", "j.lindqvist", "m.zielinski", "l.farhadi", "a.petrova", "s.lindgren", "t.albers"];

/** The service numbers the groups of a subscription, while those of a tenant have texts as ids. */
export const groups: Group[] = [
  { ...dev, id: "nw-developers", name: "developers", description: "Build and run the tenant's apps" },
  { ...dev, id: "nw-claims", name: "claims", description: "Everyone who works on claims" },
  { ...dev, id: "nw-experts", name: "experts", description: "Assess damage" },
  { ...dev, id: "nw-finance", name: "finance", description: "" },
  { ...dev, id: "nw-legal", name: "legal", description: "Contracts and disputes" },
  { ...dev, id: "nw-audit", name: "audit", description: "Read everything, change nothing" },
  { ...dev, id: "nw-records", name: "records", description: "Keep retention policies and holds" },
  { ...dev, id: "nw-service", name: "customer service", description: "" },
  { ...dev, id: "nw-workshops", name: "workshops", description: "Repair shops", partitionId: "nw-partners" },
  // Names are unique within a partition only.
  { ...dev, id: "nw-partner-experts", name: "experts", description: "", partitionId: "nw-partners" },
  { ...claims, id: 7101, name: "clerks", description: "Take in and settle claims" },
  { ...claims, id: 7102, name: "approvers", description: "Release payouts" },
  { ...claims, id: 7103, name: "fraud", description: "Check what looks wrong" },
  { ...claims, id: 7104, name: "authors", description: "Deploy models and forms" },
  { ...claims, id: 7105, name: "trainees", description: "" },
  {
    ...dev,
    subscriptionId: "nw-archive-dev",
    id: 7201,
    name: "archivists",
    description: "Keep old policies",
  },
];

/**
 * Names repeat from one tenant or subscription to the next, so a role is told apart by its name
 * together with its scope, or by its id. The generated ids end in `-admin`: the subscription
 * `nw-claims-test` yields `nw-claims-test-admin`. `members` has to hold an entry under exactly
 * that key, so a new subscription needs one there too.
 */
export const roles: Group[] = [
  { ...dev, id: "nw-tenant-admin", name: "tenant_admin", description: "Administers the tenant" },
  { ...dev, id: "nw-tenant-auditor", name: "tenant_auditor", description: "Reads the tenant's logs" },
  { ...dev, id: "nw-tenant-user", name: "tenant_user", description: "Uses the tenant's apps" },
  { ...claims, id: "cl-admin", name: "application_admin", description: "Administers the subscription" },
  { ...claims, id: "cl-operator", name: "application_operator", description: "Restarts failed work" },
  { ...claims, id: "cl-user", name: "application_user", description: "Works with the app" },
  ...["nordwind-test", "maris-orders"].map((tenantId) => ({
    tenantId,
    id: `${tenantId}-admin`,
    name: "tenant_admin",
    description: "Administers the tenant",
  })),
  ...subscriptions.slice(1).map(({ id, tenantId }) => ({
    tenantId,
    subscriptionId: id,
    id: `${id}-admin`,
    name: "application_admin",
    description: "Administers the subscription",
  })),
];

/** Ids of the people and groups in a group or role, by its id. */
export const members: Record<string, { people?: string[]; groups?: (string | number)[] }> = {
  "nw-developers": { people: ["m.keller", "p.raman"] },
  "nw-claims": { people: ["i.duarte"], groups: ["nw-experts"] },
  "nw-experts": { people: ["s.haddad", "h.solberg"] },
  "nw-finance": { people: ["e.johansen", "j.roth"] },
  "nw-legal": { people: ["f.nilsen", "n.rahimi"] },
  "nw-audit": { people: ["l.steiner"] },
  "nw-records": { people: ["c.vogel", "m.keller"] },
  "nw-service": { people: ["g.mbeki", "p.novak"] },
  "nw-partner-experts": { people: ["e.aydin"] },
  "nw-workshops": { people: ["m.bellini", "e.aydin", "m.keller"] },
  7101: { people: clerks, groups: [7105] },
  7102: { people: ["t.brenner", "d.osei", "i.duarte"] },
  7103: { people: ["y.tanaka"] },
  7104: { people: ["m.keller", "p.raman"] },
  7105: { people: ["w.kamau", "f.brandt"] },
  7201: { people: ["c.vogel", "m.keller"] },
  "nw-tenant-admin": { people: ["m.keller", "o.marsh"] },
  "nw-tenant-auditor": { groups: ["nw-audit"] },
  "nw-tenant-user": { people: people.map(({ id }) => id) },
  "cl-admin": { people: ["m.keller"] },
  "cl-operator": { people: ["o.marsh"] },
  "cl-user": { people: ["i.duarte"], groups: [7101, 7102] },
  "nordwind-test-admin": { people: ["m.keller"] },
  "maris-orders-admin": { people: ["m.keller"] },
  "nw-claims-test-admin": { people: ["m.keller"] },
  "nw-archive-dev-admin": { people: ["m.keller"] },
  "ms-orders-admin": { people: ["m.keller"] },
};

/**
 * Has to remain a function declaration. `people` calls it further up while the module loads, which
 * works because declarations are hoisted; a `const` would throw a ReferenceError there.
 */
function person(
  firstName: string,
  lastName: string,
  title: string,
  status: Person["status"] = "ACTIVE",
): Person {
  // The first letter, a dot and the last name in lower case: "Miriam" and "Keller" give
  // `m.keller`. Two people with the same initial and last name would share an id. Spaces and
  // accents stay as they are, and an empty first name would give "undefined.keller".
  const id = `${firstName[0]}.${lastName}`.toLowerCase();
  // The address is built from the id, so it is as unique as the id is.
  return { id, email: `${id}@nw.example`, firstName, lastName, title, status };
}
