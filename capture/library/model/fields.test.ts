/*
 * Checks how field definitions built from plain settings validate, parse and locate values, and
 * how a document type groups its fields. In the table-driven tests a row's settings go through
 * `define`, and its other entries give the input and the expected outcome. The location test
 * prints a label and a text on a small OCR page, then parses each hit with the field that found
 * it. No field is shared between tests or rows, so a row can be added without affecting the
 * others.
 */
import { describe, expect, test } from "vitest";
import { DateParser, DocType, DocTypeField, FieldControlInfo, PageRectangle, ZurService } from "../index.ts";
import { boxAt, ocrPage } from "../testing/builders.ts";

/**
 * The settings are spread last, so a row's own `locale` replaces en-US.
 */
const define = (settings: object) => new DocTypeField({ locale: "en-US", ...settings });
const number = (settings: object = {}) => ({ indexFieldType: "Number", ...settings });
const date = (settings: object = {}) => ({ indexFieldType: "DateTime", ...settings });
/**
 * With these limits an Integer of 7.5 fails only as a fraction, while 12.5 keeps the same message
 * but is also flagged as out of range. A Currency of "$ 99.00" passes although it exceeds 10.
 */
const bounds = { minValue: 5, maxValue: 10 };

test("rectangles include their edges, and a union ignores empty ones", () => {
  const box = (left: number, top: number, width: number, height: number) =>
    new PageRectangle({ left, top, width, height });
  // Its right and bottom edges lie at 10, so a box that starts at (10, 10) still touches the
  // corner, while one that starts at 11 misses it.
  const square = box(0, 0, 10, 10);
  expect([
    square.overlaps(box(10, 10, 5, 5)),
    square.contains(10, 10),
    square.overlaps(box(11, 0, 5, 5)),
  ]).toEqual([true, true, false]);
  // The box at 100 has no width and is skipped; otherwise the union would stretch to 100. The
  // other two give a right edge of 20 + 10 = 30 and a bottom of 5 + 10 = 15.
  expect(PageRectangle.union(square, box(100, 100, 0, 5), box(20, 5, 10, 10))).toEqual(box(0, 0, 30, 15));
  expect(PageRectangle.union()).toEqual(box(0, 0, 0, 0));
  const control = new FieldControlInfo({ rectangle: null, labelRectangle: null });
  expect([control.visible, control.labelRectangle.isEmpty]).toEqual([false, true]);
});

describe("validation", () => {
  // Each row holds settings, value, message and out-of-range flag. A row without a message expects
  // null, which means that the value is valid.
  test.each<[object, unknown, string?, boolean?]>([
    [{}, " ", "Enter a value."],
    [number(), 0],
    [number({ isRequired: false, ...bounds }), null],
    [{ maxValue: 3 }, "ab?cd", "Replace the question marks with the characters on the page."],
    [{ maxValue: 3, allowQuestionMarks: true }, "ab?cd", "Enter at most 3 characters.", true],
    [{ inputMaskPattern: "000" }, "12a", "Enter a value in the form 000."],
    [
      { indexFieldSubtype: "RegularExpression", validationExpression: "a|b" },
      "ab",
      "The value doesn't have the expected form.",
    ],
    [
      {
        indexFieldSubtype: "RegularExpression",
        validationExpression: "(a)(b)",
        formattingExpression: "$1-$2",
      },
      "a-b",
    ],
    [number(bounds), "12", "Enter a value from 5 to 10.", true],
    [number({ minValue: 0, maxValue: null }), -3, "Enter 0 or more.", true],
    [number({ indexFieldSubtype: "Integer", ...bounds }), 7.5, "Enter a valid number."],
    [number({ indexFieldSubtype: "Integer", ...bounds }), 12.5, "Enter a valid number.", true],
    [
      number({ indexFieldSubtype: "Decimal", digitsAfterDecimal: "2" }),
      1.005,
      "Enter at most 2 decimal places.",
    ],
    [number({ indexFieldSubtype: "Currency", ...bounds }), "$ 99.00"],
    [number({ indexFieldSubtype: "Currency" }), "much", "Enter an amount."],
    [date({ viewFormat: "dd.MM.yyyy" }), "soon", "Enter a date as DD.MM.YYYY."],
    [
      date({ viewFormat: "d MMM yyyy", minValue: 45292 }),
      "2023-12-31T00:00:00Z",
      "Enter 1 Jan 2024 or a later date.",
      true,
    ],
    [date({ minValue: 45292 }), "2024-01-01"],
    [{ uiControlInfo: { controlType: "CheckBox", choices: [{ value: "?" }] } }, "?"],
    [{ uiControlInfo: { controlType: "ListBox", choices: ["a"] } }, "b", "Choose one of the listed values."],
  ])("%j judges %j", (settings, value, message, isOutOfRange = false) => {
    expect(define(settings).validateValue({ value })).toEqual(message ? { message, isOutOfRange } : null);
  });

  test("bounds may count from today", () => {
    const field = define(date({ checkDateFromNow: true, minValue: -30, maxValue: 0 }));
    // 864e5 is the number of milliseconds in a day. `validateValue` returns null for a valid
    // value, hence the negation.
    const isValid = (days: number) =>
      !field.validateValue({ value: DateParser.roundTrip.format(new Date(Date.now() + days * 864e5)) });
    // The samples keep off the limits of -30 and 0 themselves, so the time that passes while the
    // test runs can't tip a result.
    expect([-31, -29, -0.1, 1].map(isValid)).toEqual([false, true, true, false]);
  });
});

// The last two entries are the results without and with the second argument of `parseValue`.
// Without it "1,200" stays text when the field has no `viewFormat`; with it the number 1200 comes
// back. Text that can't be read, such as "many", is returned unchanged both ways.
test.each<[object, string, unknown, unknown]>([
  [{ indexFieldType: "Boolean" }, "yes", false, "yes"],
  [number(), "1,200", "1,200", 1200],
  [number({ viewFormat: "N2", indexFieldSubtype: "Amount" }), "$1,200.50", 1200.5, 1200.5],
  [number({ viewFormat: "N2" }), "many", "many", "many"],
  [date({ viewFormat: "dd.MM.yyyy" }), "05.03.2024", "2024-03-05T00:00:00.0000000", new Date(2024, 2, 5)],
])("%j parses %s", (settings, text, strict, lenient) => {
  expect([define(settings).parseValue(text), define(settings).parseValue(text, true)]).toEqual([
    strict,
    lenient,
  ]);
});

// Months count from 0 in `Date`, so "05/03/2024" is 3 May under en-US but 5 March under en-GB,
// even with a `viewFormat` that puts the month first.
test.each<[object, string, string, unknown]>([
  [number({ indexFieldSubtype: "Amount", locale: "de-DE" }), "Summe", "1.234,50", 1234.5],
  [number({ indexFieldSubtype: "Decimal", locale: "de-DE" }), "Menge", "1,234", 1.234],
  [date(), "Dated", "05/03/2024", new Date(2024, 4, 3)],
  [date({ locale: "en-GB", viewFormat: "MM/dd/yyyy" }), "Dated", "05/03/2024", new Date(2024, 2, 5)],
  [{ inputMaskPattern: "LL-000", includePlaceholders: true }, "Order", "AB-123", "AB-123"],
])("%j finds a candidate that it reads back as meant", (settings, label, text, value) => {
  const field = define(settings);
  const found = new ZurService().locate(field, ocrPage(`${label} ${text}`), 192, 192);
  // Each label has five letters, so with the blank the value starts at position 6. A label of
  // another length would need another expected box. The list has one entry, so a second hit fails
  // the test too.
  expect(found.map((hit) => [field.parseValue(hit.value, true), { ...hit.rectangle }])).toEqual([
    [value, boxAt(0, 6, text.length)],
  ]);
});

test("a type groups its fields, hands them its settings, and drops unknown controls", () => {
  const fields = [
    { name: "a", sectionName: "s" },
    { name: "b", uiControlInfo: { controlType: "ListBox", choices: ["x"] } },
    { name: "c", sectionName: "s" },
    { name: "d", uiControlInfo: { controlType: "toString" } },
  ];
  // "toString" is a name that every plain object inherits, so a careless lookup of control types
  // would accept it. Field d must be dropped, which leaves b as the only field outside section s.
  const type = new DocType({ name: "Invoice", locale: "de-DE", allowQuestionMarks: true, fields });
  expect([...type.sections.values()].map(({ name, fields }) => [name, fields.length])).toEqual([
    ["s", 2],
    ["", 1],
  ]);
  expect(type.fieldsByName.get("c")).toMatchObject({ locale: "de-DE", allowQuestionMarks: true });
  // Rebuilding the type from its own JSON must give equal fields, including the settings that they
  // took from the type.
  expect(new DocType(type.toJson()).fields).toEqual(type.fields);
});
