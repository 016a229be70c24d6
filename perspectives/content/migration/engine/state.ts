import { isRecord, type JsonRecord, readList, readRecord } from "#base/json";
import type { User } from "#shell/context";
import { decryptText, encryptText } from "#shell/credentials";
import type { MigrationCall, Repository } from "./call-log.ts";
import type { TableEntry } from "./definition-table.ts";
import type { ItemStatus, MigrationItem } from "./items.ts";

interface MigrationConnection {
  /** Scheme and host, without a trailing slash. */
  baseUrl: string;
  tenantId: string;
  token: string;
}

export interface StatusLine {
  message: string;
  isError?: boolean;
  /** Percent of a transfer. */
  progress?: number;
  repository?: Repository;
}

export interface ReadConnection extends MigrationConnection {
  /** Called after every status change of an item. */
  objectsCallback: ((items: MigrationItem[]) => void) | null;
  currentStatusCallback: ((status: StatusLine) => void) | null;
}

export interface WriteConnection extends MigrationConnection {
  clientId: string;
  clientSecret: string;
  /** "client_credentials", also when empty, or "password". */
  grant_type: string;
  /** The user name of the password grant, and with every grant the user of the audit records. */
  userId: string;
  password: string;
  /** "v3"; anything else is v2. */
  cssVersion: string;
  auditVersion: 1 | 2;
  viewerRenditionName: string;
  /** The property that receives the id of a publication. */
  viewerAttributeName: string;
  /** Publications are tagged with the id of their object. */
  viewerPublicationStoreId: boolean;
  viewerPublicationTagName: string;
}

export interface MigrationOptions {
  allVersions: boolean;
  includeRenditions: boolean;
  includeMarkups: boolean;
  /** What identifies a document in the markup service: "downloadLink", "blobId", else its object id. */
  markupId: string;
  createViewer: boolean;
  createNewDefinitions: boolean;
  conflictResolution: "error" | "skip" | "update";
  /** "skip" makes a warning of a failed call for an ACL, a role or a member; anything else fails the item. */
  aclErrorResolution: string;
  simulateOnly: boolean;
}

export const defaultOptions: MigrationOptions = {
  allVersions: true,
  includeRenditions: true,
  includeMarkups: true,
  markupId: "objectId",
  createViewer: false,
  createNewDefinitions: true,
  conflictResolution: "skip",
  aclErrorResolution: "error",
  simulateOnly: false,
};

/** A location of a workspace type whose folder has no copy yet. The misspelled key is that of stored states. */
export interface OrphanLocation {
  id: string;
  include_subfolders: boolean;
  worspace_type: string;
}

/** Everything that a run needs to go on. Exported files have the keys in this order. */
export interface MigrationState {
  rootId: string;
  destinationId: string;
  envConfigRead: ReadConnection;
  envConfigWrite: WriteConnection;
  /** The access control lists that have a counterpart in the destination. */
  aclItems: { id: string; name: string; newId: string }[];
  objectsArray: MigrationItem[];
  /** From source id to destination id. */
  idMap: Record<string, string>;
  /** True during the first pass, which copies folders and cases. */
  folderOnly: boolean;
  gotRelations: boolean;
  /** Index of the item in work; -1 at the root. */
  currentId: number;
  /** The source object that was read last. */
  currentObject: JsonRecord;
  readRootId: string;
  writeRootId: string;
  writeRootLinks: JsonRecord;
  readInitFolders: boolean;
  readInitDestination: boolean;
  writeUserId: string;
  stopRequested: boolean;
  callArray: MigrationCall[];
  typeDefinitions: TableEntry[];
  wsOrphanLocations: OrphanLocation[];
  /** By the name of a copied workspace type. */
  wsPermissionTemplates: Record<string, unknown[]>;
  writeCmsUsers: (User & { status: string })[];
  inexistentUsers: string[];
  /** Megabytes. */
  downloadSize: number;
  /** Megabytes. */
  uploadSize: number;
  manualRefresh: boolean;
}

export const newState = (): MigrationState => ({
  rootId: "",
  destinationId: "",
  envConfigRead: { baseUrl: "", tenantId: "", token: "", objectsCallback: null, currentStatusCallback: null },
  envConfigWrite: {
    baseUrl: "",
    tenantId: "",
    token: "",
    clientId: "",
    clientSecret: "",
    grant_type: "client_credentials",
    userId: "",
    password: "",
    cssVersion: "v3",
    auditVersion: 2,
    viewerRenditionName: "",
    viewerAttributeName: "",
    viewerPublicationStoreId: false,
    viewerPublicationTagName: "",
  },
  aclItems: [],
  objectsArray: [],
  idMap: {},
  folderOnly: true,
  gotRelations: false,
  currentId: -1,
  currentObject: {},
  readRootId: "",
  writeRootId: "",
  writeRootLinks: {},
  readInitFolders: false,
  readInitDestination: false,
  writeUserId: "",
  stopRequested: false,
  callArray: [],
  typeDefinitions: [],
  wsOrphanLocations: [],
  wsPermissionTemplates: {},
  writeCmsUsers: [],
  inexistentUsers: [],
  downloadSize: 0,
  uploadSize: 0,
  manualRefresh: false,
});

/** The id of everything that a simulation pretends to create. */
export const simulatedId = "simulation";

export const isSimulated = ({ writeRootId }: MigrationState): boolean => writeRootId === simulatedId;

/** The walk has reached its end, and no item is left or has failed. */
export const isFinished = ({ gotRelations, objectsArray }: MigrationState): boolean =>
  gotRelations && objectsArray.every(({ status }) => status === "CREATED");

/** The state without tokens and with encrypted secrets. Call records have been masked from the start. */
export function exportMigrationState(state: MigrationState, passPhrase: string): MigrationState {
  return {
    ...state,
    envConfigRead: { ...state.envConfigRead, token: "", objectsCallback: null, currentStatusCallback: null },
    envConfigWrite: convertSecrets(state.envConfigWrite, passPhrase, encryptText),
  };
}

/** The state that a parsed file holds; null if it holds none. Secrets of another pass phrase come back empty. */
export function importMigrationState(document: unknown, passPhrase: string): MigrationState | null {
  const empty = newState();
  if (!isRecord(document) || !Array.isArray(document.objectsArray)) return null;
  const items = document.objectsArray.map(readItem);
  if (!items.every((item) => item !== null) || !readList(document.callArray).every(isCall)) return null;
  const state = overlay(empty, document);
  return {
    ...state,
    objectsArray: items,
    envConfigRead: { ...overlay(empty.envConfigRead, state.envConfigRead), token: "" },
    envConfigWrite: convertSecrets(overlay(empty.envConfigWrite, state.envConfigWrite), passPhrase, decrypt),
  };
}

/**
 * The address is part of the key, so that a file with an edited address can't send the secrets elsewhere.
 * Without a pass phrase they are left out.
 */
function convertSecrets(
  connection: WriteConnection,
  passPhrase: string,
  convert: (text: string, key: string) => string,
): WriteConnection {
  const converted = (text: string) => text && passPhrase && convert(text, passPhrase + connection.baseUrl);
  const { clientSecret, password } = connection;
  return { ...connection, token: "", clientSecret: converted(clientSecret), password: converted(password) };
}

function decrypt(text: string, key: string): string {
  try {
    return decryptText(text, key);
  } catch {
    return "";
  }
}

const itemDefaults = {
  parentId: "",
  caseId: "",
  type: "",
  category: "",
  name: "",
  newId: "",
  status: "PENDING" as ItemStatus,
  waitAction: "",
  links: [] as string[],
  writeLinks: [] as string[],
  log: [] as string[],
};

/** An item with what it lacks, as only folders, cases and files have links; null if it has no place in the tree. */
function readItem(value: unknown): MigrationItem | null {
  const given = readRecord(value);
  const { objectId, indent, warnings, newId, createPayload } = given;
  if (typeof objectId !== "string" || typeof indent !== "string" || !/^\d+(-\d+)*$/.test(indent)) return null;
  return {
    // Where it isn't said, the payload tells what the migration has created.
    owned: Boolean(newId && createPayload),
    ...given,
    ...overlay(itemDefaults, given),
    objectId,
    indent,
    warnings: Array.isArray(warnings) ? warnings : undefined,
  };
}

function isCall(value: unknown): boolean {
  const { id, method, url } = readRecord(value);
  return [id, method, url].every((text) => typeof text === "string");
}

const kindOf = (value: unknown): string => Object.prototype.toString.call(value);

/** The defaults, with those members of `given` that are of the same JSON kind. */
function overlay<Shape extends object>(defaults: Shape, given: unknown): Shape {
  const members = Object.entries(defaults).map(([key, fallback]) => {
    const value = readRecord(given)[key];
    return [key, kindOf(value) === kindOf(fallback) ? value : fallback];
  });
  return Object.fromEntries(members);
}
