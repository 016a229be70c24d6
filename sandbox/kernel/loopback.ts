/** True for localhost, each name below it, and the loopback addresses. */
function isLoopback(hostname: string): boolean {
  return /^(?:(?:[^.]+\.)*localhost|127\.0\.0\.1|\[::1\])$/i.test(hostname);
}

/** The same for a whole http or https address. */
export function isLoopbackAddress(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return /^https?:$/.test(protocol) && isLoopback(hostname);
}
