/*
 * Maps scanner addresses to flat, dotted storage keys and reads and writes the entries under them.
 * A key holds the root, the kind of entry, the host and the encoded name, so that the settings of
 * one scanner or one group share a prefix and can be found together. Writes and listings log a
 * failure before throwing it on; single reads and removals pass it up unlogged.
 */
import { isRecord, readRecord } from "#base/json";
import { asText } from "../base/json.ts";
import type { Log } from "../base/log-service.ts";
import type { PersistentStore } from "../base/storage-service.ts";
import type { ScannerAddress } from "./scanner-descriptor.ts";

/**
 * Part of each key below. With another root or layout, entries that are already stored would no
 * longer be found.
 */
const root = "zr.scanners.";
const selectionKey = `${root}selected`;
const networkPrefix = `${root}network.`;

/** Without dots, so that the keys of "A" are no prefix of those of "A.2". */
const keyPart = (text: string) => text.replaceAll("%", "%25").replaceAll(".", "%2E");
/**
 * The host "pc1" with the name "A.2" gives `<pc1>.A%2E2.`, and the last dot closes the name.
 */
const scannerPart = ({ host, name }: ScannerAddress) => `<${host}>.${keyPart(name)}.`;

const networkKey = (scanner: ScannerAddress) => networkPrefix + scannerPart(scanner);
const displayNameKey = (scanner: ScannerAddress) => `${root}displayName.${scannerPart(scanner)}`;
const settingsPrefix = (scanner: ScannerAddress) => `${root}settings.${scannerPart(scanner)}`;
/**
 * The name comes last and stays unencoded, so `listSettings` can cut it off the key as it is, dots
 * included.
 */
const settingsKey = (scanner: ScannerAddress, group: string, name: string) =>
  `${settingsPrefix(scanner)}${keyPart(group)}.${name}`;

/** Logs a failure of `work` after `text`, and throws it on. */
export async function logFailure<Result>(
  log: Log,
  operation: string,
  text: string,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    // The `await` is needed: a promise returned directly would reject outside the `try`, and
    // nothing would be logged. Nested uses log the same error once per level.
    return await work();
  } catch (error) {
    log.error(`${text}: ${error}`, `ScannerManager.${operation}`);
    throw error;
  }
}

/** What is remembered about scanners: the selected one, those of the network, display names and settings. */
export class ScannerStore {
  readonly #store: PersistentStore;
  readonly #log: Log;

  constructor(store: PersistentStore, log: Log) {
    this.#store = store;
    this.#log = log;
  }

  async readSelection(): Promise<ScannerAddress | undefined> {
    const json = await this.#store.readJson(selectionKey);
    // Anything but a record counts as no selection.
    return isRecord(json) ? readAddress(json) : undefined;
  }

  writeSelection({ name, host }: ScannerAddress): Promise<boolean> {
    // Copies the two fields, since callers pass a whole `ScannerDescriptor`.
    return this.#write(selectionKey, { name, host });
  }

  removeSelection(): Promise<void> {
    return this.#store.remove(selectionKey);
  }

  readNetworkScanners(): Promise<ScannerAddress[]> {
    const text = "Error listing network scanners from storage";
    return logFailure(this.#log, "listNetworkScanners", text, async () => {
      const keys = await this.#store.getKeys(networkPrefix);
      // The address is read from the value and not from the key, where the name is encoded. One
      // failed read fails the whole listing.
      return Promise.all(keys.map(async (key) => readAddress(await this.#store.readJson(key))));
    });
  }

  writeNetworkScanner({ name, host }: ScannerAddress): Promise<boolean> {
    return this.#write(networkKey({ name, host }), { name, host });
  }

  /** Also removes its settings and its display name. */
  async removeNetworkScanner(scanner: ScannerAddress): Promise<void> {
    // Covers all groups. The network entry is removed last, so an interrupted removal still leaves
    // the scanner to be listed and removed again.
    const settings = await this.#store.getKeys(settingsPrefix(scanner));
    for (const key of [...settings, displayNameKey(scanner), networkKey(scanner)])
      await this.#store.remove(key);
  }

  async readDisplayName(scanner: ScannerAddress): Promise<string> {
    return asText(await this.#store.readJson(displayNameKey(scanner)));
  }

  writeDisplayName(scanner: ScannerAddress, name: string): Promise<boolean> {
    return this.#write(displayNameKey(scanner), name);
  }

  listSettings(scanner: ScannerAddress, group: string): Promise<string[]> {
    // An empty name leaves a prefix that ends in a dot, so the group "Mono" doesn't match the keys
    // of "Mono2".
    const prefix = settingsKey(scanner, group, "");
    const text = `Error getting keys with root "${prefix}" from storage`;
    return logFailure(this.#log, "listScannerSettings", text, async () =>
      (await this.#store.getKeys(prefix)).map((key) => key.slice(prefix.length)),
    );
  }

  readSettings(scanner: ScannerAddress, group: string, name: string): Promise<unknown> {
    return this.#store.readJson(settingsKey(scanner, group, name));
  }

  writeSettings(scanner: ScannerAddress, group: string, name: string, settings: string | object) {
    return this.#write(settingsKey(scanner, group, name), settings);
  }

  #write(key: string, value: string | object): Promise<boolean> {
    const shown = typeof value === "string" ? value : JSON.stringify(value);
    return logFailure(
      this.#log,
      "write",
      `Error writing key [${key}] with value [${shown}] to storage`,
      () => {
        // Fetched inside the callback, so that a failure to get the writer is logged as well.
        const writer = this.#store.getWriter();
        return typeof value === "string" ? writer.writeText(key, value) : writer.writeJson(key, value);
      },
    );
  }
}

function readAddress(json: unknown): ScannerAddress {
  const { name, host } = readRecord(json);
  return { name: asText(name), host: asText(host) };
}
