import { readRecord, readText } from "#base/json";
import { appContext } from "#shell/context";
import { splitAddress } from "./service-key.ts";

/*
 * What the user learns when a service refuses a call for lack of a right: what the call was about, the service's reason,
 * and who can help.
 */

export const isRefusal = ({ status }: { status: number }): boolean => status === 403;

/** Whom to ask. The service's reason may be another person's task, so this doesn't say that a right is missing. */
export function advice(): string {
  const { tenantAdmin, applicationAdmin } = appContext();
  return tenantAdmin || applicationAdmin ? "" : "If you need this, ask an administrator.";
}

export const asSentence = (text: string): string => (/[.!?…]$/.test(text) ? text : `${text}.`);

/** Names of the rows that lists have shown lately, by their ids as addresses have them, and by the paths of their contents. */
const names = new Map<string, string>();

const mostNames = 1000;

export function rememberNames(rows: readonly object[]): void {
  for (const row of rows) {
    const { id, name, download_url } = readRecord(row);
    for (const key of [encodeURIComponent(readText(id)), splitAddress(readText(download_url)).url]) {
      names.delete(key);
      if (key && readText(name)) names.set(key, readText(name));
    }
  }
  for (const part of [...names.keys()].slice(0, -mostNames)) names.delete(part);
}

/**
 * The name of what an address leads to, or the address's path if no list has shown that. The object's type may stand before
 * it, and have been in a list as well.
 */
export function nameOf(address: string): string {
  const { url } = splitAddress(address);
  const part = url.split("/").findLast((part) => names.has(part)) ?? "";
  return names.get(url) ?? names.get(part) ?? url;
}
