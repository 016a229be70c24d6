/*
 * Runs the scan client and the scanner manager against two in-memory imaging services, one for
 * this computer and one for the host mailroom. networkOf routes requests to them by host and port,
 * and a host that isn't listed acts as one that doesn't answer. The tests steer a service by
 * setting its fields, such as its scanners, tags or refusals, and then check both what the client
 * reports and what the service recorded. Fresh services for each test keep those fields from
 * leaking into the next one.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import {
  Brightness,
  ChoiceKind,
  LanguageService,
  ScannerDescriptor,
  ScannerManager,
  ScannerOptions,
  ScanService,
  StorageService,
  Tags,
  ZRModel,
} from "../index.ts";
import { ImagingService, networkOf } from "../testing/imaging-service.ts";

let local: ImagingService;
let remote: ImagingService;
let services: Record<string, ImagingService>;
beforeEach(async () => {
  [local, remote] = await Promise.all([new ImagingService().start(), new ImagingService().start()]);
  // The local service sits on the second http port, so discovery has to get past a failure on
  // 49732. The remote one answers on the first.
  services = { "127.0.0.1:49733": local, "mailroom:49732": remote };
});
// Also undoes the fake clock and the stubbed location, which would otherwise reach later tests
// when one fails halfway.
afterEach(() => {
  local.stop();
  remote.stop();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe("ScanService", () => {
  // The optional array collects host:port for each request, which lets a test count attempts, even
  // those that nothing answers.
  const client = (tried?: string[]) => new ScanService(networkOf(services, tried), new ZRModel(), "Local");
  async function connected() {
    const service = client();
    await service.createSession({ app: "Test" });
    return service;
  }

  // The last case needs numbers, not text: as text "1.10" would sort before "1.9". Its "x" counts
  // as 0.
  test.each([
    ["1.2", "1.2.0", 0],
    ["21.4.0.123", "21.4.9.99", 1],
    ["", "0.0.1", -1],
    ["1.10", "1.9.x", 1],
  ])("version %j against %j gives %i", (a, b, order) => {
    expect(ScanService.compareVersions(a, b)).toBe(order);
  });

  test("finds the service on its second port, and opens a session", async () => {
    const service = client();
    await service.createSession({ app: "A&B", locale: "de-CH" });
    // The last request is the one that opens the session. Its parameters are compared decoded, so
    // "A&B" has survived as one value, and the defaults show as strings.
    expect(Object.fromEntries(local.requests.at(-1)?.searchParams ?? [])).toEqual({
      app: "A&B",
      closeexisting: "true",
      locale: "de",
      timeout: "0",
      warndisableoption: "1",
    });
    const url = "http://127.0.0.1:49733/scanservice/v2";
    expect(service.getImageUrl(5, 3)).toBe(`${url}/image/5/3?&annotations=all`);
    // The string id brings the session into the path, and the two undefined options leave no trace
    // in the query.
    expect(service.getImageUrl(5, "a", "Png", undefined, 80, undefined, false)).toBe(
      `${url}/${local.session}/5/a?&filetype=Png&width=80&annotations=none`,
    );
    await expect(service.loadScannerByName("Other").catch(String)).resolves.toBe(
      "VDRError - No device (status=-4, statusCode=7)",
    );
    // A missing scanner isn't a fatal error, so the session outlives the refused load.
    expect(service.connected).toBe(true);
  });

  test.each([
    ["http", [49732, 49733, 49734]],
    ["https", [49735, 49736, 49737]],
  ])("without a service, an %s page tries %j and gets the last failure", async (scheme, ports) => {
    // The scheme of the page's address selects the set of ports.
    vi.stubGlobal("location", { href: `${scheme}://app.example/` });
    const tried: string[] = [];
    // Nothing answers for "void", so all three ports fail and the error must carry the address of
    // the third.
    await expect(client(tried).createSession({ app: "Test" }, "void")).rejects.toMatchObject({
      errorName: "HttpErrorResponse",
      url: `${scheme}://void:${ports[2]}/scanservice/v2/getstatus`,
    });
    expect(tried).toEqual(ports.map((port) => `void:${port}`));
  });

  test("a refused session request is sent once more, authenticated", async () => {
    // One refusal uses up the plain attempt, so the authenticated one succeeds. With two, below,
    // both fail.
    local.refusals = 1;
    expect(await connected()).toMatchObject({ connected: true, version: local.version });
    expect(local.requests.at(-1)?.pathname).toBe("/scanservice/v2/auth/createsession");
    local.refusals = 2;
    const service = client();
    await expect(service.createSession({ app: "Test" })).rejects.toMatchObject({ status: 401 });
    // Discovery had found the service, yet the failed session makes the client forget its address
    // as well.
    expect(service).toMatchObject({ connected: false, serviceUrl: "" });
  });

  test("the pulse comes after an idle minute, and ends with the session", async () => {
    // Just the interval and the clock are faked; other timers stay real.
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval", "Date"] });
    const tried: string[] = [];
    // Set before createSession, which is when the client decides whether to start the timer.
    const service = Object.assign(client(tried), { usePulse: true });
    await service.createSession({ app: "Test" });
    // Drops the entries of discovery and session opening, so that the counts below are pulses
    // alone.
    tried.length = 0;
    vi.advanceTimersByTime(59_000);
    expect(tried).toHaveLength(0);
    // The clock now stands at 89 seconds: one pulse went out at about 60, and the next isn't due
    // before about 120.
    vi.advanceTimersByTime(30_000);
    expect(tried).toHaveLength(1);
    await service.endSession();
    // A leftover interval would still count as a pending fake timer.
    expect(vi.getTimerCount()).toBe(0);
  });

  test.each([
    [2048, ["Begin 0", "Append 1024", "AppendLast 1024"]],
    [2049, ["Begin 0", "Append 1024", "Append 1024", "AppendLast 1"]],
  ])("settings of %i characters go in pieces", async (length, pieces) => {
    // The pattern of seven letters doesn't divide 1024 evenly, so pieces that are swapped or cut
    // wrongly would change the joined text.
    const settings = "".padEnd(length, "abcdefg");
    await (await connected()).setScannerSettings(settings);
    expect(local).toMatchObject({ settings, pieces });
  });

  // These helpers build Choices objects with the service's own PascalCase keys, as a tag's answer
  // carries them.
  const list = (...IntegerList: number[]) => ({ ChoiceKind: ChoiceKind.List, IntegerList });
  const names = (...StringList: string[]) => ({ ChoiceKind: ChoiceKind.List, StringList });
  const range = (MinValue: number, MaxValue: number, StepValue: number) => {
    return { ChoiceKind: ChoiceKind.Range, MinValue, MaxValue, StepValue };
  };
  // Each denominator belongs to the integer at its index, so the choices are 100, 200, 600/2 = 300
  // and 600 dpi.
  const dpis = { ...list(100, 200, 600, 600), RationalDenominatorList: [1, 1, 2, 1] };
  const { TAG_BRIGHTNESS, TAG_CONTRAST, TAG_PAGESIZE, TAG_XRESOLUTION } = Tags;
  // Pairs each setter with the tag it should write, so that one table can cover them. The fallback
  // row uses a tag number that Tags doesn't name, and 2 as the substitute.
  const setters = {
    brightness: [TAG_BRIGHTNESS, (service, value) => service.setBrightness(value)],
    contrast: [TAG_CONTRAST, (service, value) => service.setContrast(value)],
    resolution: [TAG_XRESOLUTION, (service, value) => service.setResolution(value, TAG_XRESOLUTION)],
    pageSize: [TAG_PAGESIZE, (service) => service.setPageSize("B5_JIS")],
    fallback: [99, (service, value) => service._setTagInteger(99, value, 0, 2)],
  } satisfies Record<string, [number, (service: ScanService, value: number) => Promise<boolean>]>;

  // Choices of null mean a tag without choices, and undefined a scanner that lacks the tag. An
  // expected undefined means that nothing may be sent. For example, 50 percent of 0 to 255 is
  // 127.5 and goes out as 128, and 260 dpi in steps of 100 becomes 300.
  test.each<[keyof typeof setters, number, object | null | undefined, unknown[] | undefined]>([
    ["brightness", 50, range(0, 255, 1), [128]],
    ["brightness", 50, list(50), [Brightness.Normal]],
    ["brightness", 50, null, undefined],
    ["contrast", 300, list(1, 2, 3, 4), [3]],
    ["contrast", 33, range(0, 250, 10), [120]],
    ["contrast", 3, list(), undefined],
    ["resolution", 250, dpis, [600, 2]],
    ["resolution", 300, dpis, [300, 1]],
    ["resolution", 1200, dpis, [600, 1]],
    ["resolution", 260, range(100, 600, 100), [300, 1]],
    ["resolution", 50, range(100, 600, 100), [100, 1]],
    ["resolution", 260, range(100, 600, 0), [260, 1]],
    ["pageSize", 0, names("A4", "B5"), ["B5"]],
    ["pageSize", 0, names("A4"), ["ScannersMaximum"]],
    ["pageSize", 0, undefined, undefined],
    ["fallback", 5, list(1, 2), [2]],
    ["fallback", 5, list(1), undefined],
  ])("%s %i with the choices %j sets %j", async (setter, value, choices, expected) => {
    const [tag, set] = setters[setter];
    if (choices !== undefined) local.tags[tag] = choices;
    // The setter's answer must agree with what was sent: true exactly when the row expects a
    // value.
    expect(await set(await connected(), value)).toBe(expected !== undefined);
    const sent = local.tagValues[tag];
    // Compares the values without their keys, so a rational reads as numerator, then denominator.
    // If nothing was sent, the expression stays undefined.
    expect(sent && Object.values(sent)).toEqual(expected);
  });
});

describe("ScannerManager", () => {
  // Opens a manager with a local session and both lists filled. The random storage name separates
  // the tests; passing in an earlier storage acts as the next page load of the same user.
  async function open(storage = new StorageService(crypto.randomUUID())) {
    const log = { error: vi.fn(), warn: vi.fn(), info: vi.fn(), trace: vi.fn(), perf: vi.fn() };
    const manager = new ScannerManager(
      networkOf(services),
      storage,
      log,
      new LanguageService(),
      new ZRModel(),
    );
    await manager.localScanService.createSession({ app: "Test" });
    await manager.listLocalScanners();
    await manager.listNetworkScanners();
    // The first scanner of the local list. add registers one with the same name on another host by
    // default, so name and host together must tell them apart.
    const desk = manager.localScanners.get(0) as ScannerDescriptor;
    const add = async (name = "Desk", host = "mailroom") => {
      const scanner = new ScannerDescriptor(name, host);
      await manager.addNetworkScanner(scanner);
      return scanner;
    };
    return { manager, storage, log, desk, add };
  }

  test("the local list follows the service, but for the connection of a TWAIN scanner", async () => {
    local.scanners = { Desk: true, "Old with GlimraTWAIN": true };
    const { manager } = await open();
    // The answer false means that the list didn't change: the lost connection of this scanner is
    // ignored.
    local.scanners["Old with GlimraTWAIN"] = false;
    expect(await manager.listLocalScanners()).toBe(false);
    local.scanners.Desk = false;
    expect(await manager.listLocalScanners()).toBe(true);
    // Desk follows the service to false, while the other scanner still shows true although the
    // service says otherwise.
    expect([...manager.localScanners].map(({ connected }) => connected)).toEqual([false, true]);
    // Disappearing is different from disconnecting: a scanner that the service no longer names
    // leaves the list.
    local.scanners = { Desk: false };
    expect(await manager.listLocalScanners()).toBe(true);
    expect(manager.localScanners.length).toBe(1);
  });

  test("loading switches between the services, and the next page finds the selection", async () => {
    const { manager, storage, desk, add } = await open();
    // Same name and host as the scanner added next, but not registered yet, so loading is refused.
    await expect(manager.loadScanner(new ScannerDescriptor("Desk", "mailroom"))).rejects.toThrow("not exist");
    const shared = await add();
    await manager.renameScanner(shared, "Second floor");
    await manager.loadScanner(desk);
    expect(await manager.loadScanner(shared)).toBe(true);
    // Loading the shared scanner has unloaded the local one, and the remote service now knows it
    // by its own name, not by the new display name.
    expect([local.loaded, remote.loaded, manager.scanService.host]).toEqual(["", "Desk", "mailroom"]);
    expect([desk, shared]).toMatchObject([
      { state: "Unloaded", selected: false },
      { state: "Loaded", selected: true, initialized: true, scannerModel: "Desk 100" },
    ]);
    // The shared scanner is on the network, and the driver's dialog isn't offered for those.
    await expect(manager.configureScanner("a", "b")).rejects.toThrow("Cannot directly configure");

    await manager.loadScanner(desk);
    // Going back to the local scanner also ends the remote session.
    expect([local.loaded, remote.session, manager.scanService.serviceType]).toEqual(["Desk", "", "Local"]);
    await manager.loadScanner(shared);
    // A second manager on the same storage finds the selection and its display name, but the
    // scanner isn't loaded yet.
    expect((await open(storage)).manager.getSelectedScanner()).toMatchObject({
      host: "mailroom",
      displayName: "Second floor",
      state: "Unloaded",
      initialized: false,
    });
  });

  test.each([
    ["is too old", "mailroom", false],
    ["doesn't answer", "void", "HttpErrorResponse"],
  ])(
    "a host that %s leaves its scanner in error, and the local service current",
    async (_, host, outcome) => {
      // Concerns the mailroom case; "void" has no service whose version could be read.
      remote.version = "1.9";
      const { manager, add } = await open();
      const scanner = await add("Desk", host);
      // The catch turns a rejection into its error name, so a plain false and a thrown error fit
      // the same table column.
      expect(await manager.loadScanner(scanner).catch(({ errorName }) => errorName)).toBe(outcome);
      expect(scanner).toMatchObject({ state: "Error", initialized: true, selected: false });
      expect(manager.scanService).toBe(manager.localScanService);
      // Polled because the remote session may still be ending when loadScanner has settled.
      await expect.poll(() => remote.session).toBe("");
    },
  );

  test("the driver's dialog starts from the stored settings, and only a change is stored", async () => {
    const { manager, desk } = await open();
    await manager.loadScanner(desk);
    await manager.writeScannerSettings(desk, "profiles", "Letters", "dpi=200");
    // The dialog has no input yet, so the settings come back as they were stored and nothing
    // counts as changed.
    expect(await manager.configureScanner("profiles", "Letters")).toBe(false);
    local.dialogInput = ";duplex";
    expect(await manager.configureScanner("profiles", "Letters")).toBe(true);
    await manager.configureScanner("profiles", "Letters");
    // The dialog appends its input to what it was given. The second ";duplex" shows that the last
    // run started from the settings stored by the one before.
    expect(local.settings).toBe("dpi=200;duplex;duplex");
    expect(await manager.listScannerSettings(desk, "profiles")).toEqual(["Letters"]);
  });

  test("removing a network scanner removes all that it stored, and nothing of another", async () => {
    const { manager, storage, add } = await open();
    // The name begins with "Desk", so a removal that matched keys by a bare prefix would take this
    // scanner's entries too.
    const other = await add("Desk.2");
    await manager.writeScannerSettings(other, "profiles", "Letters", new ScannerOptions());
    // Taken after the other scanner has stored its settings and before the tested one exists, as
    // the state to come back to.
    const keys = await storage.persistentEnv.getKeys("");
    const scanner = await add();
    // A new object with the same name and host counts as a duplicate and isn't added again.
    expect(await manager.addNetworkScanner(new ScannerDescriptor("Desk", "mailroom"))).toBe(false);
    // A network scanner stores ScannerOptions, so the driver's setting text is refused.
    await expect(manager.writeScannerSettings(scanner, "a", "b", "text")).rejects.toThrow("Mismatched");
    await manager.writeScannerSettings(scanner, "profiles", "Letters", new ScannerOptions());
    await manager.renameScanner(scanner, "Second floor");
    await manager.loadScanner(scanner);
    expect(await manager.removeNetworkScanner(scanner)).toBe(true);
    // Settings, display name and selection have to be gone, with the other scanner's keys
    // untouched.
    expect(await storage.persistentEnv.getKeys("")).toEqual(keys);
    expect(remote.session).toBe("");
  });

  test("a lost local session is announced and logged, and clears both lists", async () => {
    const { manager, log, add } = await open();
    await add();
    const onFatal = vi.fn();
    manager.fatalError.subscribe(onFatal);
    // The service now expects another session id, so the client's next request is answered with
    // -2, no session.
    local.session = "another";
    await expect(manager.listLocalScanners()).rejects.toThrow("No session");
    // One call with one error: the loss is announced once, although the failed listing rejects and
    // is logged as well.
    expect(onFatal.mock.calls).toMatchObject([[{ serviceType: "Local" }]]);
    expect(log.error.mock.calls.map(([text]) => text)).toEqual([
      "Local scan service fatal error: VDRError - No session (status=-2)",
      "Error listing scanners: VDRError - No session (status=-2)",
    ]);
    // The network list goes too, even though the lost session was the local one.
    expect([manager.localScanners.length, manager.networkScanners.length]).toEqual([0, 0]);
  });
});
