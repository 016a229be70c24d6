export interface AclOptions {
  /** Also for all that lies in the folder … */
  recursive: boolean;
  /** … even where it has a list of its own. */
  force: boolean;
  /** The service answers at once and works on. */
  async: boolean;
}

export const noOptions: AclOptions = { recursive: false, force: false, async: false };

/** How the service is told. Only folders take options. */
export function optionsQuery(category: string, { recursive, force, async }: AclOptions): string {
  if (category !== "folder") return "";
  return `?recursive=${recursive}&force=${force}${recursive && async ? "&async=true" : ""}`;
}
