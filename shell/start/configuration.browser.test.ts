import { createElement } from "react";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { defaultConfig, mergeConfig, readBrowserConfig, storeBrowserConfig } from "#shell/config";
import { appContext, settingAdvice, updateAppContext, useNotification } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import { readHostSettings } from "./host-settings.ts";
import { useStart } from "./start-store.ts";
import { findSubscriptionConfig, saveSessionConfig } from "./subscription-config.ts";
import { deleteSubscriptionConfig, saveSubscriptionConfig } from "./subscription-file.ts";

/** Documents that can be told apart by the library's tag name. */
const document = (name: string) => ({ library: { viewer_tag_name: name } });
const text = (name: string) => JSON.stringify(document(name));

interface Layers {
  host?: string;
  ignoreSubConfig?: boolean;
  session?: string;
  /** None answers the look-up with an empty list. */
  subscription?: string;
  /** The file is listed, but its content is refused. */
  isRefused?: boolean;
}

const asked: string[] = [];

async function start(layers: Layers): Promise<string> {
  const { host = "", ignoreSubConfig = false, session, subscription } = layers;
  vi.stubGlobal("fetch", async () => Response.json({ ignoreSubConfig, customConfig: host, useProxy: false }));
  if (session !== undefined) localStorage.setItem("lib-configdata", session);
  answerCalls(({ url, line }) => {
    asked.push(url.href);
    if (line.startsWith("DELETE")) return 204;
    if (url.host === "css" && layers.isRefused) return 403;
    if (url.host === "css")
      return new Response(subscription, { headers: { "content-type": "application/json" } });
    const link = { "urn:quennel:linkrel:download-media": { href: "https://css/file" } };
    return { _embedded: { collection: subscription === undefined ? [] : [{ id: "f1", _links: link }] } };
  });
  await readHostSettings();
  await findSubscriptionConfig();
  return appContext().config.library.viewer_tag_name;
}

beforeEach(() => {
  vi.spyOn(console, "log").mockReturnValue();
  asked.length = 0;
  localStorage.clear();
  useNotification.setState({ current: null });
  useStart.setState(useStart.getInitialState());
  updateAppContext({
    config: defaultConfig,
    baseConfig: defaultConfig,
    baseUrl: "https://eu.api.kzr.example",
  });
});

describe("the configuration in force", () => {
  const broken = ["{", '{"admin":{}}', "null", ""];

  test.each<[string, Layers, string]>([
    ["nothing is stored", {}, "objectId"],
    ["the host has a file", { host: text("host") }, "host"],
    ["this browser has a copy", { host: text("host"), session: text("session") }, "session"],
    ["the copy is no JSON", { host: text("host"), session: "{" }, "host"],
    ["the subscription has a file", { session: text("session"), subscription: text("file") }, "file"],
    ["the subscription's file is ignored", { ignoreSubConfig: true, subscription: text("file") }, "objectId"],
    ["it is ignored and a copy exists", { ignoreSubConfig: true, session: text("session") }, "session"],
    ...broken.map((subscription): [string, Layers, string] => [
      `the subscription's file holds ${JSON.stringify(subscription)}`,
      { session: text("session"), subscription },
      "session",
    ]),
  ])("when %s", async (_case, layers, winner) => {
    expect(await start(layers)).toBe(winner);
    if (layers.ignoreSubConfig) expect(asked).toEqual([]);
  });

  test("is completed with the host's file, also with one that is none itself", async () => {
    const host = JSON.stringify({ admin: { enabled: true } });
    expect(await start({ host, session: text("session") })).toBe("session");
    expect(appContext().config.admin.enabled).toBe(true);
    expect(JSON.parse(readBrowserConfig(appContext()) ?? "")).toEqual(appContext().config);
  });

  test("is stored for this browser with what another window has stored", async () => {
    await start({ session: text("session") });
    const store = (name: string) =>
      saveSessionConfig(mergeConfig(document(name), defaultConfig), async (latest, read) => {
        const names = [read, latest].map((config) => config?.library.viewer_tag_name);
        return mergeConfig(document([...names, name].join()), defaultConfig);
      });
    await store("first");
    expect(appContext().config.library.viewer_tag_name).toBe("first");
    storeBrowserConfig(appContext(), mergeConfig(document("other"), defaultConfig));
    await store("second");
    expect(readBrowserConfig(appContext())).toContain("first,other,second");
  });

  test("that this browser keeps belongs to the tenant that it was saved in", async () => {
    const enter = async (tenantId: string) => {
      updateAppContext({ tenantId, config: defaultConfig });
      return start({});
    };
    const save = (name: string) =>
      saveSessionConfig(mergeConfig(document(name), defaultConfig), async (latest) => latest);
    await enter("one");
    await save("first");
    expect(await enter("two")).toBe("objectId");
    // An earlier version has stored one for all.
    localStorage.setItem("lib-configdata", text("earlier"));
    expect([await enter("two"), await enter("three")]).toEqual(["earlier", "earlier"]);
    await save("third");
    expect([await enter("one"), await enter("two"), await enter("three")]).toEqual([
      "first",
      "earlier",
      "third",
    ]);
  });

  test("isn't replaced unseen if it couldn't be read, and nobody is told to enter its settings again", async () => {
    const layers = { session: text("session"), subscription: text("file"), isRefused: true };
    expect(await start(layers)).toBe("session");
    expect(useNotification.getState().current?.text).toMatch(/couldn't be read.*ask an administrator/);
    expect(settingAdvice("Enter it in App Config.")).toMatch(/couldn't be read/);
    layers.isRefused = false;
    const combine = vi.fn(async () => null);
    expect(await saveSubscriptionConfig(defaultConfig, combine)).toBe(false);
    expect(combine).toHaveBeenCalledWith(mergeConfig(document("file"), defaultConfig), null);
    await findSubscriptionConfig();
    expect(settingAdvice("Enter it.")).toBe("Enter it.");
  });

  test("is deleted as it is stored now, once the user agrees that somebody's newer one goes", async () => {
    render(createElement(OpenDialog));
    await start({ subscription: text("newer") });
    useStart.setState({ subscriptionFileId: "f0" });
    const deleted = deleteSubscriptionConfig(new AbortController().signal);
    await page.getByRole("button", { name: "Delete" }).click();
    expect(await deleted).toBe(true);
    expect(asked.at(-1)).toMatch(/\/f1\/all$/);
  });

  test("starts in spite of a broken file, and the developer learns why", async () => {
    await start({ host: '{"library": }' });
    expect(useNotification.getState().current?.text).toMatch(/^app\.config\.json isn't valid JSON.*\|/);
    await start({ subscription: "{" });
    expect(useNotification.getState().current?.text).toMatch(
      /^The subscription's configuration is ignored\./,
    );
    await start({ session: '{"library":{"tabs":5},"view":7}' });
    expect(useNotification.getState().current?.text).toBe(
      "Parts of this browser's configuration can't be used.|library.tabs must be a list|view must be a group of keys",
    );
  });
});
