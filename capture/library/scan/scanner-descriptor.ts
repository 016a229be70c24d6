import { enumOf } from "../base/json.ts";
import { localHost } from "./scan-session.ts";

export const ScannerState = enumOf("Unloaded", "Loading", "Loaded", "Error");
export type ScannerState = keyof typeof ScannerState;

/** What tells one scanner from all others. */
export interface ScannerAddress {
  /** As the imaging service reports it. */
  name: string;
  /** The host of its imaging service. */
  host: string;
}

export const isSameScanner = (a: ScannerAddress, b: ScannerAddress): boolean =>
  a.name === b.name && a.host === b.host;

export class ScannerDescriptor implements ScannerAddress {
  selected = false;
  state: ScannerState = ScannerState.Unloaded;
  /** Whether the device is connected to its host. */
  connected = false;
  /** False for a network scanner until an attempt to load it has finished. */
  initialized: boolean;
  deviceConnectionName = "";
  scannerModel = "";
  #displayName = "";

  constructor(
    readonly name: string,
    readonly host: string,
  ) {
    this.initialized = !this.networkScanner;
  }

  get networkScanner(): boolean {
    return !this.host.includes(localHost);
  }

  /** Whether it uses the imaging toolkit's own TWAIN driver. */
  get glimraTwainDriver(): boolean {
    return this.name.toLowerCase().includes("with glimratwain");
  }

  /** The name, unless the user gave another. */
  get displayName(): string {
    return this.#displayName || this.name;
  }

  set displayName(name: string) {
    this.#displayName = name;
  }
}
