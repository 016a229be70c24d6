/** The content storage's origin: the request's origin with "css." before the host. */
export function storageOrigin(origin: string): string {
  const { protocol, host, hostname } = new URL(origin);
  const isName = /[a-z]$/i.test(hostname);
  return isName && !host.startsWith("css.") ? `${protocol}//css.${host}` : `${protocol}//${host}`;
}

export type Generation = "v2" | "v3";

export function downloadPath(id: string, generation: Generation): string {
  return generation === "v3" ? `/v3/files/${id}/stream` : `/v2/content/${id}/download`;
}
