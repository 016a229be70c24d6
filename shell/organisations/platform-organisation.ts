/** An OAuth client of an organization or application. */
export interface ServiceClient {
  confidential: boolean;
  consumerKey: string;
}

export interface Organisation {
  id: string;
  companyName: string;
  /** Where the organization's part of the platform runs. */
  stackUrl?: string;
  serviceClients?: ServiceClient[];
}

/** An organization with the region that its address names. */
export interface SelectedOrganisation extends Organisation {
  region: string;
}

export interface Application {
  id: string;
  name: string;
  serviceClients?: ServiceClient[];
}

export interface Tenant {
  id: string;
  displayName: string;
}
