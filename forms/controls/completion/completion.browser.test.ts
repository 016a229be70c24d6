// biome-ignore-all lint/suspicious/noTemplateCurlyInString: variable references have this form
import { afterEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { describeInputContract } from "../testing/input-contract.ts";
import { inside } from "../testing/mount-form.ts";
import { mountOptions } from "../testing/option-forms.ts";
import { createVSCodeObservable } from "./variable-stream.ts";

const schema = { type: "string" };
const [box, area] = ["text-box-with-intellisense", "text-area-with-intellisense"];

// Runs the shared input tests on both fields, so that the list of variables leaves ordinary typing
// unchanged.
for (const type of [box, area])
  describeInputContract(type, { type, schema, value: "a", shown: "a", keys: ["{End}b"], changed: "ab" });

/** An editor that answers when the test says so. */
function stubHost() {
  // Kept in the order of posting, so a test answers a request by its index.
  const requests: object[] = [];
  vi.stubGlobal("vscodeApi", { postMessage: (request: object) => requests.push(request) });
  // Without this, `createVSCodeObservable` would hand out a stream made earlier, which still posts
  // to its old host.
  vi.stubGlobal("vsCodeObservableInstance", undefined);
  const answer = (index: number, content: object, origin = window.origin) => {
    // The copied request brings its `requestId`, which the stream compares with its latest one;
    // `command` then replaces "getVariables".
    const data = { ...requests[index], command: "variables", ...content };
    window.dispatchEvent(new MessageEvent("message", { data, origin }));
  };
  return { requests, answer };
}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

async function mount(type: string) {
  const host = stubHost();
  const form = await mountOptions(type, schema, "");
  // Answers the newest request, as the stream drops answers to older ones. The list mixes a record
  // with plain names, the two forms that `readVariable` takes.
  host.answer(host.requests.length - 1, { variables: [{ text: "users" }, "user", "bee"] });
  return form;
}

// "{{" types one brace.
test.each([
  [box, "Hello ${{user{Enter}", "Hello ${user}", 13],
  [box, "a ${{} z{ArrowLeft}{ArrowLeft}{ArrowLeft}u{ArrowDown}{Tab}", "a ${user} z", 9],
  [area, "${{a} and ${{b{Enter}", "${a} and ${bee}", 15],
])("%s: %s stores %s", async (type, keys, text, caret) => {
  const { answer, changes } = await mount(type);
  await userEvent.keyboard(keys);
  await expect.poll(changes).toEqual([text]);
  // In the second case the caret stands at 5, between "u" and "}". The brace belongs to the
  // replaced range 2 to 6, so the caret ends at 2 + 7 = 9.
  expect([answer.input?.value, answer.input?.selectionStart, answer.isPopupOpen]).toEqual([
    text,
    caret,
    false,
  ]);
});

test("Escape closes the list and gives the keys back, and a click inserts", async () => {
  const { answer, changes, expectAccessible } = await mount(area);
  // With the list closed, Enter reaches the text area and starts a new line. The second "${" has
  // no name yet and brings the list back with all three variables.
  await userEvent.keyboard("${{u{Escape}{Enter}${{");
  await expectAccessible();
  await userEvent.click(inside(answer, '[data-index="2"]'));
  expect(changes()).toEqual(["${u\n${bee}"]);
});

test("one poll serves all inputs, takes only its latest answer, and ends at a failure", () => {
  vi.useFakeTimers();
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const { requests, answer } = stubHost();
  const { signal } = new AbortController();
  const lists: string[] = [];
  createVSCodeObservable()?.subscribe(() => {}, signal);
  createVSCodeObservable()?.subscribe((list) => lists.push(list.map(({ text }) => text).join()), signal);
  // One interval passes, so request 1 takes the place of request 0, and only its answers count
  // from here on.
  vi.advanceTimersByTime(5000);
  answer(1, { variables: ["new"] });
  answer(0, { variables: ["late"] });
  answer(1, { variables: ["foreign"] }, "https://example.com");
  answer(1, { error: "gone" });
  vi.advanceTimersByTime(20_000);
  // The second subscriber gets the empty list at once, then "new", then the empty list of the
  // failure. The 20 seconds after that bring no third request.
  expect([lists, requests.length]).toEqual([["", "new", ""], 2]);
  expect(logged).toHaveBeenCalledWith("Error fetching IntelliSense variables:", "gone");
});
