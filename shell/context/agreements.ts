import { readJson, readList } from "#base/json";

/**
 * In this browser's storage: what the user has agreed to because only the configuration vouches for it, which others can
 * write.
 */
const agreementsKey = "lib-agreements";

const readAgreements = (): unknown[] => readList(readJson(localStorage.getItem(agreementsKey) ?? ""));

export function hasAgreedTo(entries: readonly string[]): boolean {
  const agreed = readAgreements();
  return entries.every((entry) => agreed.includes(entry));
}

export const keepAgreement = (entries: readonly string[]): void =>
  localStorage.setItem(agreementsKey, JSON.stringify([...new Set([...readAgreements(), ...entries])]));
