export interface AclOptions {
  /** Also for the folder's contents. */
  recursive: boolean;
  /** Also for contents that have their own ACL. */
  force: boolean;
  /** The service responds at once and continues in the background. */
  async: boolean;
}

export const noOptions: AclOptions = { recursive: false, force: false, async: false };

/** The options as a query string. Only folders take options. */
export function optionsQuery(category: string, { recursive, force, async }: AclOptions): string {
  if (category !== "folder") return "";
  return `?recursive=${recursive}&force=${force}${recursive && async ? "&async=true" : ""}`;
}
