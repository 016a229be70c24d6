import { afterEach, expect, test, vi } from "vitest";
import { EditorAPI } from "./editor-api.ts";

const origin = "https://editor.example";

function connect() {
  vi.stubGlobal("window", new EventTarget());
  const posted: Record<string, unknown>[] = [];
  const source = {
    postMessage: (text: string, to: string) => posted.push({ ...JSON.parse(text), to }),
  } as unknown as Window;
  const instance = EditorAPI.getInstance(source, origin);
  const reply = (fields: object, event: object = {}) => {
    const data = JSON.stringify({ uniqueIdentifier: posted[0]?.uniqueIdentifier, ...fields });
    instance.handleMessage({ source, origin, data, ...event });
  };
  return { instance, posted, reply };
}

afterEach(() => vi.unstubAllGlobals());

test("a flag is sent only when given, and every call only to the editor's origin", () => {
  const { instance, posted } = connect();
  instance.document.hasChanged(vi.fn());
  instance.document.hasChanged(vi.fn(), false);
  instance.document.passTabNavControl(vi.fn());
  expect(posted.map(({ args }) => args)).toEqual([undefined, [false], [true]]);
  expect(posted[0]).toMatchObject({ methodName: "EditorAPI.document.hasChanged", to: origin });
});

test("a subscription is answered until a response ends it", () => {
  const { instance, reply } = connect();
  const callback = vi.fn();
  instance.document.addReplayEventListener(callback, "input");
  reply({ action: "method subscribed", returnValue: 1 });
  reply({ action: "method response", returnValue: 2 });
  expect(() => reply({ action: "method response", returnValue: 3 })).toThrow("unknown uniqueIdentifier");
  expect(callback.mock.calls).toEqual([[1], [2]]);
});

test("messages of other windows and origins, and invalid ones, leave the call open", () => {
  const { instance, reply } = connect();
  const callback = vi.fn();
  instance.document.hasChanged(callback);
  reply({ action: "method response" }, { source: {} });
  reply({ action: "method response" }, { origin: "https://other.example" });
  expect(() => reply({ action: "method call" })).toThrow("unexpected action 'method call'");
  expect(() => reply({}, { data: "{" })).toThrow("unable to parse");
  expect(callback).not.toHaveBeenCalled();
  expect(instance.callBacks.size).toBe(1);
});
