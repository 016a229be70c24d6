/**
 * Who and what exists on the sample platform before any data does. The families build their samples on
 * these ids, so that owners, groups and subscriptions agree everywhere.
 */

export interface Organization {
  id: string;
  companyName: string;
  /** Code of the region whose servers hold the organization. */
  region: string;
  serviceClients: ServiceClient[];
}

/** An OAuth client. A confidential one has a secret; a public one signs in by PKCE. */
export interface ServiceClient {
  consumerKey: string;
  confidential: boolean;
  secret?: string;
}

export interface Application {
  id: string;
  name: string;
  organizationId: string;
  serviceClients: ServiceClient[];
}

export interface Tenant {
  id: string;
  displayName: string;
  organizationId: string;
}

/** An application in the hands of a tenant. Its id is the access token's `contract_id`; all content belongs to one. */
export interface Subscription {
  id: string;
  tenantId: string;
  applicationId: string;
}

export interface Partition {
  id: string;
  tenantId: string;
  name: string;
  providerName?: string;
}

export interface Person {
  id: string;
  email: string;
  firstName: string;
  lastName: string;
  title: string;
  status: "ACTIVE" | "INVITATION_PENDING";
}

/** A group or role of a tenant or, with `subscriptionId`, of one of its subscriptions. */
export interface Circle {
  name: string;
  description: string;
  tenantId: string;
  subscriptionId?: string;
  partitionId?: string;
  /** Ids of people. */
  people: string[];
  /** Names of groups beside it. */
  groups?: string[];
}

/** The subscription that the app is set up for, with the story's content. */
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

export const subscriptions: Subscription[] = [
  mainSubscription,
  secondSubscription,
  { id: "nw-archive-dev", tenantId: "nordwind-dev", applicationId: "archive" },
  { id: "ms-orders", tenantId: "maris-orders", applicationId: "orders" },
];

export const organizations: Organization[] = [
  {
    id: "nordwind",
    companyName: "Nordwind Insurance",
    region: "eu-1",
    serviceClients: [
      { consumerKey: "nordwind-service", confidential: true, secret: "nordwind-service-secret" },
      { consumerKey: "nordwind-organization", confidential: false },
    ],
  },
  {
    id: "maris",
    companyName: "Maris Seafood Trading",
    region: "us",
    serviceClients: [{ consumerKey: "maris-organization", confidential: false }],
  },
  {
    id: "halden",
    companyName: "Halden Freight",
    region: "eu",
    serviceClients: [{ consumerKey: "halden-service", confidential: true, secret: "halden-service-secret" }],
  },
];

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

/** People of the other tenants, by tenant. They come from the list above. */
export const guests: Record<string, string[]> = {
  "nordwind-test": ["m.keller", "p.raman", "o.marsh", "a.okafor"],
  "maris-orders": ["m.keller", "p.raman"],
};

/** Stands as the author of what no person made. */
export const systemAccount = { id: "system", email: "system" };

const dev = { tenantId: mainSubscription.tenantId };
const claims = { ...dev, subscriptionId: mainSubscription.id };
const clerks = ["a.okafor", "j.lindqvist", "m.zielinski", "l.farhadi", "a.petrova", "s.lindgren", "t.albers"];

export const groups: Circle[] = [
  {
    ...dev,
    name: "developers",
    description: "Build and run the tenant's apps",
    people: ["m.keller", "p.raman"],
  },
  {
    ...dev,
    name: "claims",
    description: "Everyone who works on claims",
    people: ["i.duarte"],
    groups: ["experts"],
  },
  { ...dev, name: "experts", description: "Assess damage", people: ["s.haddad", "h.solberg"] },
  { ...dev, name: "finance", description: "", people: ["e.johansen", "j.roth"] },
  { ...dev, name: "legal", description: "Contracts and disputes", people: ["f.nilsen", "n.rahimi"] },
  { ...dev, name: "audit", description: "Read everything, change nothing", people: ["l.steiner"] },
  {
    ...dev,
    name: "records",
    description: "Keep retention policies and holds",
    people: ["c.vogel", "m.keller"],
  },
  { ...dev, name: "customer service", description: "", people: ["g.mbeki", "p.novak"] },
  {
    ...dev,
    name: "workshops",
    description: "Repair shops of the partner network",
    partitionId: "nw-partners",
    people: ["m.bellini", "e.aydin", "m.keller"],
  },
  { ...claims, name: "clerks", description: "Take in and settle claims", people: clerks },
  {
    ...claims,
    name: "approvers",
    description: "Release payouts",
    people: ["t.brenner", "d.osei", "i.duarte"],
  },
  { ...claims, name: "fraud", description: "Check what looks wrong", people: ["y.tanaka"] },
  {
    ...claims,
    name: "model authors",
    description: "Deploy models and forms",
    people: ["m.keller", "p.raman"],
  },
  { ...claims, name: "trainees", description: "", people: ["w.kamau", "f.brandt"], groups: ["clerks"] },
];

export const roles: Circle[] = [
  { ...dev, name: "tenant_admin", description: "Administers the tenant", people: ["m.keller", "o.marsh"] },
  { ...dev, name: "tenant_auditor", description: "Reads the tenant's logs", people: [], groups: ["audit"] },
  { ...dev, name: "tenant_user", description: "Uses the tenant's apps", people: people.map(({ id }) => id) },
  { ...claims, name: "application_admin", description: "Administers the subscription", people: ["m.keller"] },
  { ...claims, name: "application_operator", description: "Restarts failed work", people: ["o.marsh"] },
  { ...claims, name: "application_user", description: "Works with the app", people: [], groups: ["clerks"] },
];

function person(
  firstName: string,
  lastName: string,
  title: string,
  status: Person["status"] = "ACTIVE",
): Person {
  const id = `${firstName[0]}.${lastName}`.toLowerCase();
  return { id, email: `${id}@nw.example`, firstName, lastName, title, status };
}
