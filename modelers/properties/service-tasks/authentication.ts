import { isSameJson, type JsonRecord, readText } from "#base/json";
import type { EditorVariant } from "#modelers/frame";
import { isTrue } from "#modelers/values";
import { filledMembers, readStoredRecord, withoutMembers } from "./stored-record.ts";

/** The token source. "useNew" requests a token with OAuth 2.0 fields. */
export type AuthOption = "useCurrent" | "useConnection" | "useInitiator" | "useNew";

export interface Authentication {
  /** `undefined` until one is chosen, which saves like "useNew". */
  readonly authOption: AuthOption | undefined;
  /** The fields of all sources. Only those of the chosen one are saved. */
  readonly fields: JsonRecord;
}

/** The only connection type that has a user id. */
export const userConnectionType = "DocuSignOAuth";

const connectionMembers = ["connectionName", "connectionType", "userId"];
const oauthMembers = [
  "contentType",
  "authenticationUrl",
  "clientId",
  "clientSecret",
  "scope",
  "clientData",
  "username",
  "password",
  "redirectURI",
  "code",
  "grantType",
];

/** The first flag that is set wins. Some models name the source in `authTokenType` instead. */
const flaggedSources = [
  { option: "useCurrent", flag: "useCurrentAuthToken", authTokenType: "current" },
  { option: "useConnection", flag: "useConnectionAuthToken", authTokenType: "connection" },
  { option: "useInitiator", flag: "useInitiatorAuthToken", authTokenType: "initiator" },
] as const;

const bothFlags = ["useCurrentAuthToken", "useConnectionAuthToken"];

const knownMembers = [
  ...connectionMembers,
  ...oauthMembers,
  ...flaggedSources.map(({ flag }) => flag),
  "authTokenType",
];

/** `undefined` for an unreadable value. */
export function readAuthentication(value: unknown, defaultOption?: AuthOption): Authentication | undefined {
  const fields = readStoredRecord(value);
  if (!fields) return undefined;
  if (Object.keys(fields).length === 0) return { authOption: defaultOption, fields };
  const source =
    flaggedSources.find(({ flag }) => isTrue(fields[flag])) ??
    flaggedSources.find(({ authTokenType }) => authTokenType === fields.authTokenType);
  return { authOption: source?.option ?? "useNew", fields };
}

/** The value that replaces `value`. Without an edit that is `value` itself, unless it lacks the flag form. */
export function writeAuthentication(
  draft: Authentication,
  value: unknown,
  { writesBothFlags }: EditorVariant["authentication"],
): unknown {
  const stored = readAuthentication(value);
  const record = recordOf(draft);
  if (stored && !stored.fields.authTokenType && isSameJson(record, recordOf(stored))) return value;
  if (!record) return undefined;
  const unsetFlags = writesBothFlags
    ? bothFlags.filter((flag) => !record[flag]).map((flag) => [flag, false])
    : [];
  return { ...record, ...Object.fromEntries(unsetFlags), ...withoutMembers(draft.fields, knownMembers) };
}

/** For after a change of the connection type. */
export const withoutUnusedUserId = (fields: JsonRecord): JsonRecord =>
  readText(fields.connectionType) === userConnectionType ? fields : { ...fields, userId: "" };

function recordOf({ authOption, fields }: Authentication): JsonRecord | undefined {
  if (authOption === "useCurrent") return { useCurrentAuthToken: true };
  if (authOption === "useInitiator") return { useInitiatorAuthToken: true };
  const isConnection = authOption === "useConnection";
  const filled = filledMembers(fields, isConnection ? connectionMembers : oauthMembers);
  if (Object.keys(filled).length === 0) return undefined;
  return isConnection ? { ...filled, useConnectionAuthToken: true } : filled;
}
