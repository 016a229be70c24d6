/** The state that has to survive the redirects of an organization's sign-in. */
export interface SavedSelection {
  organisationId: string;
  /** The token with which the organizations are listed. */
  token: string;
}

const key = "preLoginOrgSearch";

export function saveSelection(
  organisation: { id: string; companyName: string; region: string },
  token: string,
  directory: string,
): void {
  const query = new URLSearchParams({
    action: "orgSelect",
    orgId: organisation.id,
    orgName: organisation.companyName,
    orgRegion: organisation.region,
    qvToken: token,
    directory,
  });
  sessionStorage.setItem(key, `?${query}`);
}

/**
 * The selection to go on with, when the page was loaded at the end of a sign-in to an organization. The token is for the
 * directory that has issued it, which the login settings can have replaced since.
 */
export function readSelection(directory: string): SavedSelection | null {
  const saved = sessionStorage.getItem(key);
  if (!saved) return null;
  const query = new URLSearchParams(saved);
  if (query.get("directory") !== directory) return null;
  return { organisationId: query.get("orgId") ?? "", token: query.get("qvToken") ?? "" };
}

export const forgetSelection = (): void => sessionStorage.removeItem(key);
