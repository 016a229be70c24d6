/*
 * Checks how values travel between the service, the fields and the reader. The first tests send
 * stored values through toField and back through toStored, the next table gives checkField entries
 * to accept or refuse, and the last ones compare the text that storedText makes for people.
 */
import { expect, test } from "vitest";
import { readAttribute } from "./attribute.ts";
import { checkField, storedText, toField, toStored } from "./field-value.ts";
import { attribute } from "./testing.ts";

/**
 * Twelve digits, two of them decimals, leave ten before the point.
 */
const money = { precision: 12, scale: 2, currency: "EUR" };

// A row has the type, the stored value, what is sent back and details of the attribute. Without a
// third entry the stored value itself must come back; null has to be written out, as the default
// replaces only undefined. Big numbers are texts here because a JavaScript number would round
// them. The last two rows show that the attribute decides on list or single value, whatever was
// stored.
test.each<[string, unknown, unknown?, object?]>([
  ["string", "O'Brien"],
  ["string", "", null],
  ["integer", -12],
  ["integer", null],
  ["bigint", "9223372036854775807"],
  ["bigint", 42],
  ["decimal", "1234567890123456.25"],
  ["decimal", 4862.4],
  ["double", 1e-7],
  ["double", 1.5e300],
  ["boolean", false],
  ["boolean", null],
  ["boolean", null, null, { required: true }],
  ["date", "2025-06-11T08:30:00.000Z"],
  ["localdate", "2025-07-31", "2025-07-31T00:00:00.000Z"],
  ["user", { id: "s.haddad", email: "s.haddad@nw.example" }],
  ["integer", [1, 2], [1, 2], { repeating: true }],
  ["string", [], [], { repeating: true }],
  ["string", "Bremen", ["Bremen"], { repeating: true }],
  ["string", ["Bremen"], "Bremen"],
])("%s keeps %j through its field", (type, stored, sent = stored, details = {}) => {
  const one = attribute(type, details);
  expect(toStored(one, toField(one, stored))).toEqual(sent);
  // A value that came from the service must not be reported as an error, not even a required
  // boolean that is still null.
  expect(checkField(one, toField(one, stored))).toBeUndefined();
});

test("a text is stored without the blanks that dictating and pasting bring", () => {
  expect(toStored(attribute("string"), " Invoice of the vet ")).toBe("Invoice of the vet");
  expect(toStored(attribute("string"), " ")).toBeNull();
});

// Each entry breaks one rule, except the empty text that isn't required. 1.255 has three decimals
// where two are allowed, 12345678901 has eleven digits where ten fit, and 1e400 is more than a
// JavaScript number can hold.
test.each<[string, string, RegExp | undefined, object?]>([
  ["integer", "12.5", /whole number/],
  ["integer", "unknown", /whole number/],
  ["double", "1e5x", /a number/],
  ["double", "1e400", /too large/],
  ["decimal", "1.255", /2 decimals/, money],
  ["decimal", "12345678901", /10 digits/, money],
  ["string", "FR-0000007", /8 characters/, { size: 8 }],
  ["string", " ", /empty/, { required: true }],
  ["string", "", undefined],
  ["user", "{", /JSON/],
  ["user", "1", /JSON/],
])("%s checks %j", (type, value, error, details) => {
  const found = checkField(attribute(type, details), value);
  if (error) expect(found).toMatch(error);
  else expect(found).toBeUndefined();
});

test("says stored values as people read them", () => {
  expect(storedText(attribute("decimal", money), 4862.4)).toBe("4,862.40 EUR");
  expect(storedText(attribute("user"), { id: "a", email: "a@nw.example" })).toBe("a@nw.example");
  expect(storedText(attribute("localdate", { repeating: true }), ["2025-07-31", "2025-08-01"])).toBe(
    "Jul 31, 2025; Aug 1, 2025",
  );
});

// With precision and scale both 0 the currency decides: two decimals for EUR, none for JPY. A
// precision of 9 makes the scale of 0 count, so the euros show no decimals.
test.each([
  [{ currency_code: "EUR" }, "1,349.00 EUR"],
  [{ currency_code: "JPY" }, "1349 JPY"],
  [{ currency_code: "EUR", precision: 9 }, "1349 EUR"],
])("an amount has the decimals of its currency unless its attribute limits them: %j", (details, text) => {
  // Goes through readAttribute, since that is where the decimals of a currency are worked out.
  const cost = readAttribute({ name: "cost", data_type: "currency", precision: 0, scale: 0, ...details });
  expect(cost && storedText(cost, 1349)).toBe(text);
});
