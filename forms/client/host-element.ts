/** The elements of the application's page into which the client puts designers and rendered forms. */
import { newLocalReference } from "./records.ts";

/** The element or its id. */
export type HostElement = string | HTMLElement;

/** The client knows hosts by their ids, so it gives one to an element that has none. */
export function getHostId(host: HostElement): string {
  if (typeof host === "string") return host;
  host.id ||= newLocalReference();
  return host.id;
}

export function getHostElement(host: HostElement): HTMLElement {
  const element = typeof host === "string" ? document.getElementById(host) : host;
  if (!element) throw new Error(`No element found with ID ${host}`);
  return element;
}
