import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import { createInterface } from "node:readline";
import type { Readable } from "node:stream";
import playwright, {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type Page,
} from "playwright-core";
import { expect, onTestFinished, TestRunner } from "vitest";
import { launchOptions, testedBrowser } from "../tools/vite/tested-browser.ts";

export interface RunningApp {
  address: string;
  sandbox: string;
  /**
   * A browser window that remembers nothing, signed in to the sample tenant. A person's windows share one session.
   * It closes with the test that opens it, unless that runs beside others.
   */
  signIn(person?: string, size?: { width: number; height: number }): Promise<Page>;
  /** A browser window that nobody has signed in from. */
  open(size?: { width: number; height: number }): Promise<BrowserContext>;
  stop(): Promise<void>;
}

type Session = Awaited<ReturnType<BrowserContext["storageState"]>>;

const defaultSize = { width: 1600, height: 1000 };

/** Where the people are who use the app. */
const regions = {
  american: { locale: "en-US", timezoneId: "America/New_York" },
  british: { locale: "en-GB", timezoneId: "Europe/London" },
  german: { locale: "de-DE", timezoneId: "Europe/Berlin" },
  japanese: { locale: "ja-JP", timezoneId: "Asia/Tokyo" },
} satisfies Record<string, BrowserContextOptions>;

/** How each journey file runs. The answers of a far platform come late, and overtake each other. */
const conditions: Record<string, [region: keyof typeof regions, platform?: "far"]> = {
  administration: ["japanese", "far"],
  "all-screens": ["british"],
  automation: ["american"],
  capture: ["german", "far"],
  cases: ["german", "far"],
  "communications-reporting": ["german", "far"],
  debugger: ["german"],
  decisions: ["german", "far"],
  documents: ["japanese", "far"],
  elements: ["german"],
  "elements-guide": ["japanese"],
  "exported-calls": ["american"],
  "form-controls": ["german"],
  "form-in-process": ["british", "far"],
  forms: ["german", "far"],
  library: ["japanese", "far"],
  "library-failures": ["german", "far"],
  "login-settings": ["american"],
  markups: ["american"],
  migration: ["japanese"],
  "object-details": ["german", "far"],
  process: ["japanese", "far"],
  "process-instances": ["german", "far"],
  "process-tasks": ["german", "far"],
  "repair-invoice": ["german"],
  "richtext-sample": ["japanese"],
  risk: ["german"],
  search: ["british", "far"],
  "sign-in": ["british", "far"],
  signature: ["german", "far"],
  "token-hosts": ["japanese"],
  "two-people": ["british"],
  typing: ["american"],
  viewing: ["british", "far"],
  "workflow-modeler": ["german"],
  "workflow-properties": ["german"],
};

function currentConditions() {
  // Benchmarks and pictures run outside of the tests.
  if (!process.env.VITEST) return { isFar: false };
  const file = basename(`${expect.getState().testPath}`, ".test.ts");
  const [region, platform] = conditions[file] ?? [];
  if (!region) throw new Error(`The table in running-app.ts has no conditions for ${file}.`);
  return { ...regions[region], isFar: platform === "far" };
}

/** How windows open in the journey file that runs. */
export function windowOptions(viewport = defaultSize): BrowserContextOptions {
  const { isFar, ...region } = currentConditions();
  // The app leaves its animations out for people who ask for it, and a click then takes two thirds of the work.
  return { viewport, reducedMotion: "reduce", ...region };
}

/** Starts the built app with a sandbox of its own, so that nothing a journey does can disturb another one. */
export async function startApp(): Promise<RunningApp> {
  const data = mkdtempSync(join(tmpdir(), "lumetry-journey-"));
  const ports = ["--port", "0", "--sandbox-port", "0"];
  const child = spawn(
    process.execPath,
    ["tools/start.mjs", "--no-window", "--no-build", ...ports, "--data", data],
    // Should the tests be killed, the channel closes, and the app ends.
    { stdio: ["ignore", "pipe", "inherit", "ipc"] },
  );
  // It may end by itself, long before it is stopped.
  const ended = new Promise((resolve) => child.on("exit", resolve));
  const endApp = async () => {
    child.kill();
    await ended;
    rmSync(data, { recursive: true, force: true, maxRetries: 5 });
  };
  const giveUp = async (error: unknown): Promise<never> => {
    await endApp();
    throw error;
  };
  const [address, sandbox] = await new Promise<[string, string]>((resolve, reject) => {
    createInterface({ input: child.stdout as Readable }).on("line", (line) => {
      const [word, app = "", platform = ""] = line.split(" ");
      if (word === "ready") resolve([app, platform]);
    });
    ended.then(() => reject(new Error("The app didn't start.")));
  }).catch(giveUp);
  if (currentConditions().isFar) await delayAnswers(sandbox).catch(giveUp);
  const browser = await launchBrowser().catch(giveUp);

  /** Cookies and local storage of each person after their first sign-in. */
  const sessions = new Map<string, Session>();

  /** Left by tests that have finished. In a new one, the browser would compile the app again. */
  const usedContexts: BrowserContext[] = [];

  async function openPage(session: Session = { cookies: [], origins: [] }): Promise<Page> {
    const context = usedContexts.pop() ?? (await browser.newContext(windowOptions()));
    await context.setStorageState(session);
    const test = TestRunner.getCurrentTest();
    if (test && !test.concurrent)
      onTestFinished(async () => {
        await context.unrouteAll({ behavior: "ignoreErrors" });
        for (const page of context.pages()) await page.close();
        usedContexts.push(context);
      });
    return context.newPage();
  }

  return {
    address,
    sandbox,
    open: (viewport = defaultSize) => browser.newContext(windowOptions(viewport)),
    async signIn(person = "Miriam Keller", viewport = defaultSize) {
      const session = sessions.get(person);
      const page = await openPage(session);
      if (viewport !== defaultSize) await page.setViewportSize(viewport);
      await page.goto(address);
      if (!session) await signInByPopup(page, person);
      await page.getByRole("tablist").first().waitFor();
      if (!session) sessions.set(person, await page.context().storageState());
      return page;
    },
    async stop() {
      // A changed answer that is still under way would fail the run when the browser ends. Not awaited: a page with an
      // open question never answers.
      for (const page of browser.contexts().flatMap((context) => context.pages()))
        page.unrouteAll({ behavior: "ignoreErrors" }).catch(() => {});
      await browser.close();
      await endApp();
    },
  };
}

/** A token of a sample person, for calls that bypass the app. */
export async function requestToken({ sandbox }: RunningApp, tenant = "nordwind-dev"): Promise<string> {
  const body = new URLSearchParams({
    grant_type: "password",
    client_id: "claims-console",
    username: "m.keller",
    password: "sandbox",
  });
  const answer = await fetch(`${sandbox}/tenants/${tenant}/oauth2/token`, { method: "POST", body });
  return (await answer.json()).access_token;
}

async function delayAnswers(sandbox: string): Promise<void> {
  const headers = { "content-type": "application/json" };
  const body = JSON.stringify({ path: "/", delay: [50, 300], times: 1_000_000 });
  await fetch(`${sandbox}/sandbox/faults`, { method: "POST", headers, body });
}

export function launchBrowser(): Promise<Browser> {
  // No process is kept ready for a next window, which seldom comes.
  const flags = testedBrowser === "chromium" ? ["--renderer-process-limit=1"] : [];
  return playwright[testedBrowser].launch({
    ...launchOptions,
    args: [...(launchOptions.args ?? []), ...flags],
  });
}

async function signInByPopup(page: Page, person: string): Promise<void> {
  const [popup] = await Promise.all([
    page.waitForEvent("popup"),
    page.getByRole("button", { name: "Sign in" }).click(),
  ]);
  await Promise.all([popup.waitForEvent("close"), popup.getByRole("button", { name: person }).click()]);
}
