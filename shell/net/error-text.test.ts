import { expect, test } from "vitest";
import { collectErrorText, failureReason } from "./error-text.ts";

test.each([
  [{ error: { message: "Not found", code: 404 }, details: ["x"] }, false, "Not found|x|"],
  [{ details: [{ message: "a" }, { message: "b" }] }, false, "a|b|"],
  [{ message: { detail: "inner" }, errorcode: 0 }, false, "inner|0|"],
  [[{ error_description: "expired" }, "ERROR: boom", "chatter"], false, "expired|ERROR: boom|"],
  ["ERROR: boom", false, "ERROR: boom|"],
  ["boom", false, ""],
  ["boom", true, "boom|"],
  [{ detail: null }, false, ""],
  [0, true, ""],
  [undefined, true, ""],
])("collects the error lines of %j", (body, takeText, text) => {
  expect(collectErrorText(body, takeText)).toBe(text);
});

test("falls back to the message of the call where the service gives no reason", () => {
  const message = "Request failed with status code 502";
  expect(failureReason({ message, data: { message: "Locked", details: "by Ann" } })).toBe("Locked|by Ann");
  expect(failureReason({ message, data: "<html><body>Bad gateway</body></html>" })).toBe(message);
  expect(failureReason({ message, data: {} })).toBe(message);
});

test("gives each reason once", () => {
  const data = { message: "No start. No end.", details: [{ message: "No start." }, { message: "No name." }] };
  expect(failureReason({ data })).toBe("No start. No end.|No name.");
});
