import { ThemeProvider } from "@mui/material";
import { createRoot, type Root } from "react-dom/client";
import { afterEach, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { updateAppContext } from "#shell/context";
import { expectAnything, request, serviceRequest, setPinned, useCallLog } from "#shell/net";
import { answerCalls, type SentCall } from "#shell/net/testing";
import { theme } from "#shell/theme";
import { toDraft } from "./draft.ts";
import { ApiDrawer, setDrawerSize, toggleDrawer, useDrawer } from "./index.ts";
import { runAgain } from "./run-again.ts";

let root: Root;

/** One path fails. Every other call succeeds with what it sent. */
const answer = ({ url, body }: SentCall) =>
  url.pathname === "/cms/locked"
    ? Response.json({ message: "Locked by Ann" }, { status: 409 })
    : Response.json(body ?? { ok: true });

const post = (path: string, data: object) =>
  request(serviceRequest("post", path, { data }), expectAnything, { quiet: true });
const calls = () =>
  page
    .getByRole("option")
    .elements()
    .map((row) => row.textContent);
const selected = () => document.querySelector("[aria-selected=true][role=option]")?.textContent;

beforeEach(async () => {
  answerCalls(answer);
  updateAppContext({ baseUrl: "https://eu.api.kzr.example", token: "t", limitNr: 30, useProxy: false });
  useCallLog.setState({ records: [], count: 0 });
  useDrawer.setState({ size: "strip", selected: null, panels: [] });
  await page.viewport(1400, 800);
  root = createRoot(document.body.appendChild(document.createElement("div")));
  root.render(
    <ThemeProvider theme={theme}>
      <ApiDrawer />
    </ThemeProvider>,
  );
});
afterEach(() => root.unmount());

test("lists pinned calls first, then the newest, and says why one failed", async () => {
  await post("/cms/a", {});
  setPinned(useCallLog.getState().records[0]?.id ?? "", true);
  await post("/cms/locked", {});
  await post("/cms/b", {});
  toggleDrawer();
  await expect
    .poll(calls)
    .toEqual([
      expect.stringContaining("/cms/a"),
      expect.stringContaining("/cms/b"),
      expect.stringMatching(/\/cms\/locked409.*Locked by Ann/),
    ]);
  expect(selected()).toContain("/cms/b");
  await userEvent.keyboard("{ArrowDown}");
  expect(selected()).toContain("/cms/locked");
  await userEvent.keyboard("{Home}");
  expect(selected()).toContain("/cms/a");
});

test("runs an edited call again as a call of its own", async () => {
  await post("/cms/a", { name: "old", password: "secret" });
  setDrawerSize("full");
  const body = page.getByRole("textbox", { name: "Body" });
  await expect.element(body).toHaveValue('{\n  "name": "old",\n  "password": "********"\n}');
  await body.fill('{\n  "name": "new",\n  "password": "********"\n}');
  await expect.element(page.getByText('was "old"')).toBeVisible();

  await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
  await expect.element(page.getByText('was "old"')).not.toBeInTheDocument();
  await userEvent.keyboard(
    "{ControlOrMeta>}{Shift>}z{/Shift}{/ControlOrMeta}{ControlOrMeta>}{Enter}{/ControlOrMeta}",
  );

  await expect.poll(() => useCallLog.getState().records.length).toBe(2);
  await expect
    .poll(() => useCallLog.getState().records[1]?.response)
    .toEqual({ name: "new", password: "secret" });
  expect(useCallLog.getState().records[1]?.data).toBe('{\n  "name": "new",\n  "password": "********"\n}');
  expect(useDrawer.getState().selected?.id).toBe(useCallLog.getState().records[1]?.id);
  await expect.element(page.getByText('was "old"')).not.toBeInTheDocument();
});

test.each([
  ["/cms/b?filter=name eq 'x'", "https://eu.api.kzr.example/cms/b?filter=name eq 'x'"],
  ["https://other{Backspace}{Backspace}.example/b", "https://oth.example/b"],
])("takes the address %j as it is typed", async (typed, called) => {
  await post("/cms/a", {});
  setDrawerSize("full");
  await page.getByRole("textbox", { name: "Address" }).fill("");
  await userEvent.keyboard(`${typed} {ControlOrMeta>}{Enter}{/ControlOrMeta}`);
  await expect.poll(() => useCallLog.getState().records[1]?.origUrl).toBe(called);
});

test("a call that runs again hands on the token that counts now", async () => {
  const token = "the-token-of-this-morning";
  updateAppContext({ token });
  await post("/cms/a", { inToken: token });
  updateAppContext({ token: "the-token-of-this-evening" });
  const [record] = useCallLog.getState().records;
  if (!record) throw new Error("No call");
  const sent = answerCalls(answer);
  runAgain(record, toDraft(record));
  runAgain(record, { ...toDraft(record), body: '{ "inToken": "<token>", "edited": true }' });
  await expect.poll(() => sent.length).toBe(2);
  const inToken = "the-token-of-this-evening";
  expect(sent.map(({ body }) => body)).toEqual([{ inToken }, { inToken, edited: true }]);
});

test("an edit that was given up isn't sent, and can be had back", async () => {
  await post("/cms/a", { name: "old" });
  toggleDrawer();
  const edit = page.getByRole("button", { name: "Edit" });
  await edit.click();
  await page.getByRole("combobox", { name: "Method" }).click();
  await page.getByRole("option", { name: "DELETE" }).click();
  await page.getByRole("textbox", { name: "Body" }).fill('{ "name": }');
  await page.getByRole("tab", { name: "Headers" }).click();
  await page.getByRole("textbox", { name: "Accept" }).fill("text/plain");
  await userEvent.keyboard("{Escape}");
  await page.getByRole("button", { name: "Run again" }).click();
  await expect.poll(() => useCallLog.getState().records.length).toBe(2);
  const [recorded, repeated] = useCallLog.getState().records;
  expect(repeated).toMatchObject({ method: "post", data: { name: "old" }, header: recorded?.header });

  await page.getByRole("option").last().click();
  await edit.click();
  await page.getByRole("button", { name: "Undo" }).click();
  await expect.element(page.getByRole("textbox", { name: "Body" })).toHaveValue('{ "name": }');
});

test("a call that is being edited stays when the drawer closes, and when the list is cleared", async () => {
  await post("/cms/a", { name: "old" });
  setDrawerSize("full");
  const body = page.getByRole("textbox", { name: "Body" });
  await body.fill('{ "name": "new" }');
  toggleDrawer();
  await post("/cms/b", {});
  toggleDrawer();
  await expect.element(body).toHaveValue('{ "name": "new" }');
  await page.getByRole("button", { name: "Clear" }).click();
  await expect.element(body).toHaveValue('{ "name": "new" }');
});

test("a call that is sent to a foreign host leaves its token and its secrets behind", async () => {
  await post("/cms/a", { password: "secret" });
  const record = useCallLog.getState().records[0] ?? expect.unreachable();
  const draft = { ...toDraft(record), origin: "https://other.example" };
  runAgain(record, draft);
  runAgain(record, { ...draft, header: { Authorization: "Bearer entered" } });
  runAgain(record, toDraft(record));
  const sent = useCallLog
    .getState()
    .records.slice(1)
    .map((repeated) => repeated.sent);
  expect(sent.map((call) => call?.headers.Authorization)).toEqual([undefined, "Bearer entered", "Bearer t"]);
  expect(sent.map((call) => JSON.stringify(call?.data).includes("secret"))).toEqual([false, false, true]);
});

test("a token stays masked when its request runs again", async () => {
  const data = { access_token: "issued" };
  const call = serviceRequest("post", "/oauth2/token", { data, hasSecretResponse: true });
  await request(call, expectAnything);
  const record = useCallLog.getState().records[0] ?? expect.unreachable();
  runAgain(record, toDraft(record));
  await expect
    .poll(() => useCallLog.getState().records.map(({ response }) => response))
    .toEqual([{ access_token: "********" }, { access_token: "********" }]);
});

test("doesn't send a body that is no JSON", async () => {
  await post("/cms/a", { name: "old" });
  setDrawerSize("full");
  await page.getByRole("textbox", { name: "Body" }).fill('{ "name": }');
  await userEvent.keyboard("{ControlOrMeta>}{Enter}{/ControlOrMeta}");
  await expect.element(page.getByRole("button", { name: "Run again" })).toBeDisabled();
  await expect.element(page.getByText("A value is missing")).toBeVisible();
  expect(useCallLog.getState().records.length).toBe(1);
});

test("Escape closes what opened last", async () => {
  await post("/cms/a", {});
  toggleDrawer();
  await page.getByRole("button", { name: "Whole screen" }).click();
  await page.getByRole("button", { name: "Settings" }).click();
  await page.getByRole("option").click();
  const sizes: unknown[] = [];
  for (let step = 0; step < 3; step++) {
    await userEvent.keyboard("{Escape}");
    const { size, panels } = useDrawer.getState();
    sizes.push([size, panels.length]);
  }
  expect(sizes).toEqual([
    ["full", 0],
    ["half", 0],
    ["strip", 0],
  ]);
});
