import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { windowRules } from "../window-policy.ts";
import { type PageMessage, setUpPage } from "./page-setup.ts";

const { open } = window;
const opened = vi.fn<typeof open>(() => window);
const sent: PageMessage[] = [];

beforeAll(() => {
  window.open = opened;
  window.lumetryHost = async (message) => void sent.push(message);
  setUpPage({
    origin: window.location.origin,
    rules: windowRules(window.location.origin, "*.sign.example", "Title").map(
      ({ matches, windowOptions }) => ({
        pattern: matches.source,
        windowOptions,
      }),
    ),
  });
});
afterAll(() => {
  window.open = open;
});

test.each([
  ["/?id=1", "width=1600,height=1000"],
  ["", "width=1000,height=800"],
  ["https://eu.api.example/tenants/t/oauth2/auth?a=1", "width=300,height=800"],
  ["https://elsewhere.example/", null],
])("window.open of %s opens a window of %s", (address, size) => {
  sent.length = 0;
  opened.mockClear();
  expect(window.open(address, "name", "width=300,height=600")).toBe(size ? window : null);
  expect(opened.mock.calls).toEqual(size ? [[address, "name", `width=300,height=600,popup,${size}`]] : []);
  const url = address ? new URL(address, window.location.href).href : "about:blank";
  expect(sent).toEqual([{ kind: "windowRequested", url }]);
});

test("links that ask for a new window go the same way, others stay with the page", () => {
  sent.length = 0;
  const host = document.body.appendChild(document.createElement("div"));
  const shadow = host.attachShadow({ mode: "open" });
  shadow.innerHTML = `<a href="https://elsewhere.example/" target="_blank"><b>new</b></a><a href="#here">same</a>`;
  for (const element of shadow.querySelectorAll<HTMLElement>("b, a:last-child")) element.click();
  host.remove();
  expect(sent).toEqual([{ kind: "windowRequested", url: "https://elsewhere.example/" }]);
  expect(window.location.hash).toBe("#here");
});
