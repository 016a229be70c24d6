/*
 * Keeps a list of local and a list of network scanners and routes loading, unloading and
 * configuring to one of two scan services. Listing merges what the local service or the storage
 * reports into the descriptors already held, so these objects keep their identity and state.
 * Loading first leaves the scanner or session that is in the way, connects to the host if it is a
 * network one, and stores the selection only after success. Changes to a known descriptor are made
 * in place and announced on `scannerChanged`. Losing the local session empties both lists.
 */
import type { HttpClient } from "../base/http-client.ts";
import { JsonTarget } from "../base/json.ts";
import type { LanguageService } from "../base/language-service.ts";
import type { Log } from "../base/log-service.ts";
import { ObservableList } from "../base/observable-list.ts";
import type { StorageService } from "../base/storage-service.ts";
import { Stream } from "../base/stream.ts";
import { ZRError } from "../base/zr-error.ts";
import type { ZRModel } from "../batch/model.ts";
import type { ScannerOptions } from "../batch/scanner-options.ts";
import { ScanServiceType } from "./protocol.ts";
import { ScanService } from "./scan-service.ts";
import { isSameScanner, type ScannerAddress, ScannerDescriptor, ScannerState } from "./scanner-descriptor.ts";
import { logFailure, ScannerStore } from "./scanner-store.ts";
import type { VDRError } from "./vdr-error.ts";

/** Of the imaging service on a network host. */
const minimumVersion = "2.0.0";
/**
 * Sent as `app` when a network session is created.
 */
const appName = "Capture";

type ScannerList = ObservableList<ScannerDescriptor>;

/**
 * Keeps the lists of local and network scanners, and decides which scan service drives the selected one. The caller
 * opens the session of `localScanService`; network sessions are opened here.
 */
export class ScannerManager {
  readonly localScanners: ScannerList = new ObservableList();
  readonly networkScanners: ScannerList = new ObservableList();
  readonly localScanService: ScanService;
  /**
   * Carries the descriptor itself after it was altered in place. Adding or deleting a list entry
   * sends nothing here.
   */
  readonly scannerChanged = new Stream<ScannerDescriptor>();
  /**
   * Joins the fatal errors of both services. The type tells a listener which of the two sessions
   * is affected.
   */
  readonly fatalError = new Stream<{ error: VDRError; serviceType: ScanServiceType }>();
  readonly #networkScanService: ScanService;
  readonly #store: ScannerStore;
  readonly #log: Log;
  readonly #language: LanguageService;
  /**
   * One of the two services above. `#load` turns it to the network service once `#connect` has
   * succeeded; `#leaveNetwork` turns it back to the local one.
   */
  #scanService: ScanService;

  constructor(
    http: HttpClient,
    storage: StorageService,
    log: Log,
    language: LanguageService,
    model: ZRModel,
  ) {
    this.#store = new ScannerStore(storage.persistentEnv, log);
    this.#log = log;
    this.#language = language;
    this.localScanService = new ScanService(http, model, ScanServiceType.Local);
    this.#networkScanService = new ScanService(http, model, ScanServiceType.Network);
    this.#scanService = this.localScanService;
    log.trace("scanService initialized to local.", "ScannerManager.constructor");

    // An empty local session id clears the network list too. A descriptor that a caller still
    // holds is then in neither list, and `loadScanner` rejects it until the scanners are listed
    // again.
    model.observable.subscribe(({ notifications }) => {
      if (notifications.some(({ property, newValue }) => property === "glimraLocalSessionId" && !newValue))
        this.#clearLists();
    });
    for (const { serviceType, fatalError } of [this.localScanService, this.#networkScanService])
      fatalError.subscribe((error) => {
        log.error(`${serviceType} scan service fatal error: ${error}`, "ScannerManager.fatalError");
        this.fatalError.next({ error, serviceType });
      });
  }

  /** The service that scanning uses. */
  get scanService(): ScanService {
    return this.#scanService;
  }

  /**
   * Goes by the `selected` mark and not by the state, so the result may be unloaded or in `Error`,
   * for instance when `#merge` has just restored the stored selection.
   */
  getSelectedScanner(): ScannerDescriptor | null {
    return [...this.localScanners, ...this.networkScanners].find(({ selected }) => selected) ?? null;
  }

  /** Merges in what the local service lists. True when the list changed. */
  listLocalScanners(): Promise<boolean> {
    return logFailure(this.#log, "listScanners", "Error listing scanners", async () => {
      const { scanners } = (await this.localScanService.getScannerList()).content;
      const { host } = this.localScanService;
      // The service lists names only. The host is filled in because `isSameScanner` compares both,
      // and without it each known scanner would be added anew.
      const listed = scanners.map(({ scannerName, connected }) => ({ name: scannerName, host, connected }));
      const hasChanged = await this.#merge(this.localScanners, listed);
      // Found after the merge and gathered in an array before the first deletion, so that the list
      // isn't altered while it is walked. With "Desk" and "Old" known and only "Desk" reported,
      // "Old" is deleted and the result is true.
      const gone = [...this.localScanners].filter((known) => !listed.some(({ name }) => name === known.name));
      for (const scanner of gone) this.localScanners.deleteByValue(scanner);
      return hasChanged || gone.length > 0;
    });
  }

  /** Merges in the stored network scanners. True when the list changed. */
  listNetworkScanners(): Promise<boolean> {
    // Unlike the local listing, this deletes nothing: a scanner that is in the list but not in
    // storage stays.
    return logFailure(this.#log, "listNetworkScanners", "Error listing network scanners", async () =>
      this.#merge(this.networkScanners, await this.#store.readNetworkScanners()),
    );
  }

  /** False when the imaging service of a network host is too old. `closeExisting` ends other sessions there. */
  async loadScanner(scanner: ScannerDescriptor, closeExisting = true): Promise<boolean> {
    const list = this.#listOf(scanner);
    // Checked before anything else, so that an unlisted descriptor alters no session, state or
    // stored selection.
    if (!list.getByValue(scanner)) throw new ZRError("Parameter scanner does not exist in the collection.");
    const selected = this.getSelectedScanner();
    // From a local to a network scanner, the local device is released but the local session stays
    // open.
    if (scanner.networkScanner && selected && !selected.networkScanner) await this.unloadScanner();
    // From a network to a local scanner, the whole network session ends. A change between two
    // network hosts is left to `#connect`.
    if (!scanner.networkScanner && this.#networkScanService.connected) {
      this.#clearLoaded(this.networkScanners);
      await this.#leaveNetwork();
    }
    this.#clearLoaded(list);
    // The old selection is given up before the attempt, so a failed load of another scanner leaves
    // none selected and none stored. Loading the selected scanner again skips this, and it stays
    // selected even when that fails.
    if (selected !== scanner) {
      if (selected) this.#update(selected, { selected: false });
      await this.#store.removeSelection();
    }
    this.#update(scanner, { state: ScannerState.Loading });

    const label = `${scanner.host}/${scanner.name}`;
    const load = () => this.#load(scanner, closeExisting);
    // False comes from a host whose service is too old. Other failures are logged and thrown, so
    // in neither case is the selection written.
    if (!(await logFailure(this.#log, "loadScanner", `Error loading scanner ${label}`, load))) return false;
    await this.#store.writeSelection(scanner);
    this.#log.trace(`Loaded scanner ${label}.`, "ScannerManager.loadScanner");
    return true;
  }

  /** The scanner stays selected. False when none is. */
  unloadScanner(): Promise<boolean> {
    return logFailure(this.#log, "unloadScanner", "Error unloading scanner", async () => {
      const scanner = this.getSelectedScanner();
      if (!scanner) return false;
      // The state changes before the request is sent, so it is `Unloaded` even if the service then
      // fails. `selected` isn't touched.
      this.#clearLoaded(this.#listOf(scanner));
      const service = this.#serviceOf(scanner);
      if (service.connected) await service.unloadScanner();
      return true;
    });
  }

  /** Shows the driver's dialog with the stored settings. True when the user changed them. */
  configureScanner(group: string, name: string): Promise<boolean> {
    return logFailure(this.#log, "configureScanner", "Error configuring scanner", async () => {
      const scanner = this.getSelectedScanner();
      if (!scanner) throw new ZRError("No scanner is selected.");
      if (scanner.networkScanner) throw new ZRError("Cannot directly configure a network scanner.");
      if (scanner.state !== ScannerState.Loaded) throw new ZRError("The selected scanner is not loaded.");
      const stored = await this.#store.readSettings(scanner, group, name);
      // What the storage gives back may be something other than text, which counts as no settings.
      const sent = typeof stored === "string" ? stored : "";
      // Blank text isn't sent, so the dialog then opens with whatever the driver has at present.
      if (sent.trim()) await this.localScanService.setScannerSettings(sent);
      await this.localScanService.showScannerUi();
      const { settingString } = (await this.localScanService.getScannerSettings()).content;
      // Compared with what was sent. With nothing stored, `sent` is empty, and any text that the
      // driver gives back is saved and gives true.
      if (settingString === sent) return false;
      await this.#store.writeSettings(scanner, group, name, settingString);
      return true;
    });
  }

  /**
   * Gives the bare names, as `configureScanner` and `writeScannerSettings` take them.
   */
  listScannerSettings(scanner: ScannerDescriptor, group: string): Promise<string[]> {
    return this.#store.listSettings(scanner, group);
  }

  /** A local scanner takes its driver's setting text, a network scanner `ScannerOptions`. */
  async writeScannerSettings(
    scanner: ScannerDescriptor,
    group: string,
    name: string,
    settings: string | ScannerOptions,
  ): Promise<boolean> {
    const isText = typeof settings === "string";
    // Text with a network scanner makes both sides true, and options with a local one make both
    // false. Either way the types don't match, and nothing is written.
    if (isText === scanner.networkScanner)
      throw new ZRError(
        "Mismatched settings type (string vs ScannerOptions) with type of scanner (local vs network).",
      );
    return this.#store.writeSettings(
      scanner,
      group,
      name,
      isText ? settings : settings.toJson(JsonTarget.Storage),
    );
  }

  /** An empty `displayName` brings the scanner's own name back. */
  async renameScanner(scanner: ScannerDescriptor, displayName: string): Promise<void> {
    // Stored first, so that a failed write leaves the shown name as it was.
    await this.#store.writeDisplayName(scanner, displayName);
    this.#update(scanner, { displayName });
  }

  /** False when it is already known. */
  async addNetworkScanner(scanner: ScannerDescriptor): Promise<boolean> {
    if (!scanner.networkScanner) throw new ZRError("Cannot add a local scanner as a network scanner.");
    // Compares name and host, so a second descriptor of a known scanner is refused although it is
    // another object.
    if (this.networkScanners.getByPredicate((known) => isSameScanner(known, scanner))) return false;
    this.networkScanners.add(scanner);
    return this.#store.writeNetworkScanner(scanner);
  }

  /** Forgets the scanner and all that is stored for it. False when it isn't in the list. */
  removeNetworkScanner(scanner: ScannerDescriptor): Promise<boolean> {
    const text = `Error removing network scanner ${scanner.host}/${scanner.name}`;
    return logFailure(this.#log, "removeNetworkScanner", text, async () => {
      if (!this.networkScanners.getByValue(scanner)) return false;
      if (scanner.selected) {
        // The selected scanner may never have been loaded, in which case the service has no
        // session on its host. A session on another host is left alone.
        if (this.#networkScanService.host === scanner.host) await this.#leaveNetwork();
        await this.#store.removeSelection();
      }
      await this.#store.removeNetworkScanner(scanner);
      // Comes last, so that a failure in storage keeps the scanner in the list and the removal can
      // be repeated.
      this.networkScanners.deleteByValue(scanner);
      return true;
    });
  }

  /** Adds the new scanners and renews the known ones. True when any was added or changed. */
  async #merge(list: ScannerList, entries: (ScannerAddress & { connected?: boolean })[]): Promise<boolean> {
    // The stored selection matters only while nothing is selected. Otherwise a merge could mark a
    // second scanner.
    const selection = this.getSelectedScanner() ? undefined : await this.#store.readSelection();
    const added: ScannerDescriptor[] = [];
    let hasChanged = false;
    for (const entry of entries) {
      // An empty stored name falls back to the scanner's own, which is how `renameScanner` undoes
      // a rename.
      const displayName = (await this.#store.readDisplayName(entry)) || entry.name;
      const known = list.getByPredicate((scanner) => isSameScanner(scanner, entry));
      if (known) {
        // Entries from storage have no `connected`, so the known value stays. For the toolkit's
        // own driver it stays whatever the service reports.
        const connected = known.glimraTwainDriver ? known.connected : (entry.connected ?? known.connected);
        if (connected === known.connected && displayName === known.displayName) continue;
        this.#update(known, { connected, displayName });
        hasChanged = true;
      } else {
        const selected = selection !== undefined && isSameScanner(selection, entry);
        const facts = { selected, displayName, connected: entry.connected ?? false };
        // `Object.assign` runs the `displayName` setter. A restored selection is only marked here;
        // its state remains `Unloaded` until it is loaded.
        added.push(Object.assign(new ScannerDescriptor(entry.name, entry.host), facts));
      }
    }
    list.addRange(added);
    return hasChanged || added.length > 0;
  }

  /** Leaves the scanner `Loaded` or in `Error`. */
  async #load(scanner: ScannerDescriptor, closeExisting: boolean): Promise<boolean> {
    // Assumes failure, so that an exception and the early return both end in `Error`. Only a
    // complete answer of the service replaces it.
    let outcome: Partial<ScannerDescriptor> = { state: ScannerState.Error };
    try {
      if (scanner.networkScanner && !(await this.#connect(scanner.host, closeExisting))) return false;
      this.#scanService = this.#serviceOf(scanner);
      const { content } = await this.#scanService.loadScannerByName(scanner.name);
      const { deviceConnectionName, scannerModel } = content;
      outcome = {
        state: ScannerState.Loaded,
        connected: true,
        selected: true,
        deviceConnectionName,
        scannerModel,
      };
      return true;
    } finally {
      // Without a network session, after a failed connection for example, scanning falls back to
      // the local service. If only the device failed to load, the session on the host stays in
      // use.
      if (!this.#networkScanService.connected) this.#scanService = this.localScanService;
      this.#update(scanner, { ...outcome, initialized: true });
    }
  }

  /** False when the host's imaging service is too old. */
  async #connect(host: string, closeExisting: boolean): Promise<boolean> {
    const service = this.#networkScanService;
    // Scanners of one host share a session. `closeExisting` has no effect here, and the version
    // was checked when the session was opened.
    if (service.connected && service.host === host) return true;
    // The network service serves one host at a time, so the former session has to end before the
    // next one opens.
    await service.endSession();
    const params = { app: appName, locale: this.#language.currentCulture, closeExisting };
    const text = `Error connecting to Glimra For Web on ${host}`;
    const { version } = await logFailure(this.#log, "connect", text, () =>
      service.createSession(params, host),
    );
    if (ScanService.compareVersions(version, minimumVersion) >= 0) {
      this.#log.trace(`Connected to Glimra For Web version ${version} on ${host}`, "ScannerManager.connect");
      return true;
    }
    this.#log.warn(
      `Glimra For Web version ${version} does not meet minimum required version ${minimumVersion} on ${host}`,
      "ScannerManager.connect",
    );
    // Not awaited, so the refusal reaches the caller without waiting for the host.
    void service.endSession();
    return false;
  }

  #leaveNetwork(): Promise<void> {
    // Switched before the session ends, so `scanService` doesn't hand out a service that is
    // closing.
    this.#scanService = this.localScanService;
    return this.#networkScanService.endSession();
  }

  #clearLists(): void {
    for (const [kind, list] of Object.entries({ local: this.localScanners, network: this.networkScanners })) {
      if (!list.length) continue;
      list.clear();
      this.#log.trace(`Cleared ${kind} scanner list.`, "ScannerManager.sessionChanged");
    }
  }

  #clearLoaded(list: ScannerList): void {
    // One scanner is enough, because `loadScanner` calls this before it marks another of the same
    // list.
    const loaded = list.getByProp("state", ScannerState.Loaded);
    if (loaded) this.#update(loaded, { state: ScannerState.Unloaded });
  }

  /**
   * Keeps the object and thus its place in the list. `changes` must not hold a property with a
   * getter alone, such as `networkScanner`: assigning it throws.
   */
  #update(scanner: ScannerDescriptor, changes: Partial<ScannerDescriptor>): void {
    this.scannerChanged.next(Object.assign(scanner, changes));
  }

  #listOf({ networkScanner }: ScannerDescriptor): ScannerList {
    return networkScanner ? this.networkScanners : this.localScanners;
  }

  #serviceOf({ networkScanner }: ScannerDescriptor): ScanService {
    return networkScanner ? this.#networkScanService : this.localScanService;
  }
}
