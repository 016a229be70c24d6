/*
 * Checks the request client, the link filter, the page geometry and the text quadrilaterals
 * against expected results. The request tests need no network, since each stubs the global fetch
 * before it calls the client. The hook after each test removes the stub, so none reaches the next
 * test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { applyToPoint } from "#base/matrix";
import { ViewerApiClient } from "./api-client.ts";
import { isSafeLink } from "./environment.ts";
import { constrainDirection, worldToDevice } from "./page-geometry.ts";
import { quadsOfRange } from "./page-text.ts";

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ["/markup/api/v1/graphql", ["authorization", "x-zbq-token", "X-View-Request-Id"]],
  ["/highlight/search/api/v1/publications", ["authorization", "X-View-Request-Id"]],
  ["/images/1.png", ["authorization"]],
])("a request to %s carries %j, and cookies", async (path, names) => {
  const send = vi.fn(async (_: string, __: RequestInit) => Response.json([1]));
  vi.stubGlobal("fetch", send);
  const headers = { authorization: "Bearer a", "x-zbq-token": "b" };
  expect(await ViewerApiClient({ method: "GET", url: `https://b.test${path}`, headers })).toEqual([1]);
  const sent = send.mock.lastCall?.[1];
  // The client adds X-View-Request-Id itself, and of these paths only the first gets x-zbq-token.
  // The order of the names counts too.
  expect([Object.keys(sent?.headers ?? {}), sent?.credentials]).toEqual([names, "include"]);
});

test("a failed request rejects with the body, or with the message when there is none", async () => {
  const request = () => ViewerApiClient({ method: "GET", url: "https://b.test", responseType: "blob" });
  vi.stubGlobal("fetch", async () => Response.json({ message: "No" }, { status: 403 }));
  // The error body is read as JSON although the request asks for a blob.
  await expect(request()).rejects.toEqual({ message: "No" });
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Offline")));
  await expect(request()).rejects.toBe("Offline");
});

test("only links that can't run script are safe", () => {
  const links = [
    "https://a.test",
    "mailto:a@a.test",
    " JavaScript:alert(1)",
    "java\nscript:1",
    "data:text/html,",
    "a.html",
  ];
  // URL parsers drop the leading space and the inner newline, so both spellings would still be
  // script addresses.
  expect(links.filter(isSafeLink)).toEqual(links.slice(0, 2));
});

test.each([
  [0, 0, 0],
  [90, 200, 0],
  [180, 120, 200],
  [270, 0, 120],
])("turned by %i degrees, a page's upper left corner shows at %i, %i", (degrees, x, y) => {
  // The box is 60 by 100, thus 120 by 200 at scale 2. A quarter turn makes it 200 by 120, with
  // this corner at the upper right: (200, 0).
  const matrix = worldToDevice({ llx: 10, lly: 20, urx: 70, ury: 120 }, 2, degrees);
  expect(applyToPoint(matrix, { x: 10, y: 120 })).toEqual({ x, y });
});

// 20 and 25 lie on either side of 22.5, midway between 0 and 45.
test.each([
  [20, 0],
  [25, 45],
  [350, 0],
  [200, 180],
])("a direction of %i degrees is constrained to %i", (given, constrained) => {
  const at = (degrees: number) => ({
    x: 1 + 5 * Math.cos((degrees * Math.PI) / 180),
    y: 2 + 5 * Math.sin((degrees * Math.PI) / 180),
  });
  const { x, y } = at(constrained);
  expect(constrainDirection(at(given), { x: 1, y: 2 })).toEqual({
    x: expect.closeTo(x),
    y: expect.closeTo(y),
  });
});

test("a range of text that runs upward gives one quadrilateral for each line", () => {
  const upward = (x: number, y: number) => ({
    ll: { x, y },
    lr: { x, y: y + 5 },
    ur: { x: x - 9, y: y + 5 },
    ul: { x: x - 9, y },
  });
  // One entry per character, null for white space. The first line spans a and b, so it ends at y =
  // 10 + 5.
  const page = { text: "a b\nc", quads: [upward(20, 0), null, upward(20, 10), null, upward(40, 0)] };
  expect(quadsOfRange(page, 0, 5)).toMatchObject([
    { ll: { x: 20 }, lr: { x: 20, y: 15 }, ur: { x: 11, y: 15 } },
    { ur: { x: 31, y: 5 } },
  ]);
});
