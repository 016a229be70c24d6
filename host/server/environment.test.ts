import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { configurationProblem } from "./configuration-file.ts";
import { readEnvironment } from "./environment.ts";
import { readEnvironmentFile } from "./environment-file.ts";

const folder = mkdtempSync(join(tmpdir(), "lumetry-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("settings have their defaults, and only exact values switch them", () => {
  expect(readEnvironment({}, "linux")).toMatchObject({ port: 5000, callbackPort: 22682, useProxy: true });
  expect(readEnvironment({}, "darwin").port).toBe(5013);
  const environment = readEnvironment(
    { PORT: "8080", ELECTRON: "TRUE", REACT_APP_USE_PROXY: "False", REACT_APP_DEBUG: "true" },
    "linux",
  );
  expect(environment).toMatchObject({ port: 8080, isDesktopHost: false, useProxy: true, debug: true });
});

test("sign-ins come back to the callback server's port, unless another address is registered", () => {
  const own = { REACT_APP_QVCONNECT_REDIRECT: "http://localhost:9/back" };
  expect(readEnvironment({ QVCONNECT_PORT: "23000", ...own }, "linux").pageSettings).toEqual({
    REACT_APP_ORGANIZATION_REDIRECT: "http://localhost:23000/login/oauth2/code",
    ...own,
  });
});

test("a port that is none is reported and replaced", () => {
  const { port, problems } = readEnvironment({ PORT: "50oo" }, "linux");
  expect(port).toBe(5000);
  expect(problems).toEqual(['PORT is "50oo", which is not a port number. Using 5000.']);
});

test("settings that can't be used are reported, and the defaults hold, as for empty ones", () => {
  const wrong = {
    REACT_APP_BASE_URL: "eu-1.api.example.com",
    REACT_APP_SIGN_URLS: "eu=https://sign.example us",
    REACT_APP_PROGRAM_CSS_HOST: "https://a b",
    SIGN_HOST_PATTERN: "https://x",
    REACT_APP_LOGIN_MODE: "foo",
    REACT_APP_PLATFORM_DOMAIN: "example.com",
    REACT_APP_CALL_NUMBER: "-5",
    REACT_APP_SIMPLE_VERSION: "TRUE",
    REACT_APP_PERSPECTIVE: "Process",
  };
  const right = {
    REACT_APP_STORAGE_MODE: "session",
    REACT_APP_PLATFORM_DOMAIN: "http://localhost:5001",
    REACT_APP_SIGN_URLS: "eu=https://sign.example us=https://sign.us.example",
    REACT_APP_COMMS_ALLOWED: "application/pdf, text/plain;charset=UTF-8",
  };
  const empty = { REACT_APP_LOGIN_MODE: "", REACT_APP_CONFIG_FILE: "", SIGN_HOST_PATTERN: "", PORT: " " };
  const { problems, ...settings } = readEnvironment({ ...wrong, QVCONNECT_PORT: "0" }, "linux");
  const defaults = { ...readEnvironment({}, "linux"), problems: [] };
  expect({ ...settings, problems: [] }).toEqual(defaults);
  expect(problems.map((problem) => problem.split(" ")[0])).toEqual([...Object.keys(wrong), "QVCONNECT_PORT"]);
  expect(readEnvironment(empty, "linux")).toEqual(defaults);
  expect(readEnvironment(right, "linux")).toMatchObject({ pageSettings: right, problems: [] });
  expect(readEnvironment(wrong, "linux", right).pageSettings).toEqual(right);
});

test("a proxy that can't be used is reported without its password", () => {
  for (const value of [
    "http://jo:se/cret@proxy:3128",
    "http://jo:12#secret@proxy:3128",
    "socks5://jo:secret@a",
  ]) {
    const { network, problems } = readEnvironment({ HTTPS_PROXY: value }, "linux");
    expect(network.httpsProxy, value).toBeUndefined();
    expect(problems).toEqual([expect.stringMatching(/^HTTPS_PROXY (?!.*cret)/)]);
  }
});

test.each([
  ["UTF-8 with a mark", (text: string) => Buffer.from(`\ufeff${text}`)],
  ["UTF-16 LE", (text: string) => Buffer.from(`\ufeff${text}`, "utf16le")],
  ["UTF-16 BE", (text: string) => Buffer.from(`\ufeff${text}`, "utf16le").swap16()],
  ["UTF-16 without a mark", (text: string) => Buffer.from(text, "utf16le")],
])("a file in %s is read whole", (_, encode) => {
  const path = join(folder, "encoded.env");
  writeFileSync(path, encode("A=ü\r\n# note\r\nB=2\r\n"));
  expect(readEnvironmentFile(path)).toEqual({ values: { A: "ü", B: "2" }, problems: [] });
});

test("broken files are named with their faults, and what can be read of them counts", async () => {
  const path = join(folder, ".env");
  expect(readEnvironmentFile(path)).toEqual({ values: {}, problems: [] });
  expect(await configurationProblem(folder)).toBeUndefined();

  writeFileSync(path, 'A=1\n# note\n\nexport B="two\nlines" # note\nPORT 5000\nC=it\'s\n');
  const { values, problems } = readEnvironmentFile(path);
  expect(values).toEqual({ A: "1", B: "two\nlines", C: "it's" });
  expect(problems).toEqual([expect.stringContaining("line 6:")]);

  writeFileSync(join(folder, "app.config.json"), '{"library": {},}');
  expect(await configurationProblem(folder)).toContain("app.config.json isn't valid JSON");
});
