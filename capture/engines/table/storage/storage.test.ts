/*
 * Trains a model on the first rows of one generated invoice and checks that its stored text can be
 * read back with the same effect. The invoice, parameters, model and text are made once when the
 * module loads and shared by the tests. Further tests damage that text, change its version or its
 * columns, or build the text of older versions by hand. Reading goes through one helper that also
 * collects the trace messages, since a skipped model shows only there.
 */
import { describe, expect, it } from "vitest";
import { at } from "../arithmetic.ts";
import {
  ColumnDescription,
  DeserializeModels,
  Dump,
  Extract,
  FulltextContainerSimple,
  SerializeModels,
  TableParams,
  TrainTable,
  textHeightOf,
} from "../index.ts";
import { generateInvoice } from "../testing/invoices.ts";
import { describeLine, trueLines } from "../testing/scoring.ts";
import { SeparatorBig, SeparatorFiner, SeparatorFinest, SeparatorMedium, SeparatorModels } from "./format.ts";

const invoice = generateInvoice(7, { rows: 12 });
const params = new TableParams().ScaledTo(textHeightOf(invoice.pages));
const container = new FulltextContainerSimple(invoice.pages, undefined, params);
const { models } = TrainTable(trueLines(invoice).slice(0, 4), [], container, params);
const stored = SerializeModels(models);

/**
 * The collector goes onto a clone, so the shared parameters keep their own trace. Leaving out the
 * columns differs from passing an empty list, which is expected to throw.
 */
function read(text: string, columns?: ColumnDescription[]) {
  const traces: string[] = [];
  const tracing = Object.assign(params.clone(), {
    trace: (message: string, level: number) => traces.push(`${level} ${message}`),
  });
  return { models: DeserializeModels(text, tracing, columns), traces };
}

describe("stored models", () => {
  it("read back equal and find the same rows", () => {
    const copies = read(
      stored,
      Object.entries(invoice.types).map(([name, type]) => new ColumnDescription(name, type)),
    ).models;
    // Equal text shows that no stored value was lost. The dump and the extracted rows then also
    // cover what is derived from those values.
    expect(SerializeModels(copies)).toBe(stored);
    expect(Dump(at(copies, 0), container)).toBe(Dump(at(models, 0), container));
    const rows = trueLines(invoice).map(describeLine);
    for (const set of [models, copies])
      expect(Extract(container, set, params).map(describeLine)).toEqual(rows);
  });

  // Taking out a separator merges two parts, and taking out a number such as ";12" leaves a
  // history shorter than its count.
  it.each([
    [SeparatorMedium, "Cannot deserialize to ColumnDescription: "],
    [SeparatorFiner, "Cannot deserialize to ColumnModel: "],
    [SeparatorFinest, "Cannot deserialize to Keyword: "],
    [/;[\d.]+/, "Cannot deserialize to StatisticsNumber"],
    [new RegExp(`${SeparatorBig}.*`), "Cannot deserialize to TableModel: "],
  ])("skip a model that lacks %j, and keep the next", (part, message) => {
    // `replace` changes only the first match, so the damage hits the first model. The slice
    // appends an intact copy with its leading separator, which is why one model and one message
    // are expected.
    const { models, traces } = read(stored.replace(part, "") + stored.slice(stored.indexOf(SeparatorModels)));
    expect(models).toHaveLength(1);
    expect(traces).toEqual([expect.stringContaining(`1 Could not deserialize model. ${message}`)]);
  });

  it("refuse a later version and foreign columns", () => {
    // The version leads the text, so the first "10" is the version and not a number of the model.
    expect(read(stored.replace("10", "11")).traces[0]).toContain("model version is too recent: 11");
    expect(read(stored, [new ColumnDescription("other")])).toEqual({
      models: [],
      traces: ["2 Ignored table model since it is incompatible with configuredColumns"],
    });
    expect(() => read(stored, [])).toThrow("No table columns configured");
  });

  /** A model of one column whose statistics all read `numbers`. */
  function oldModel(
    version: number,
    head: string[],
    column: string[],
    edges: string[],
    numbers: string,
    rows: string,
  ) {
    const keyword = [32, ...new Array(32).fill(0)].join(SeparatorFinest);
    // Fields 3 to 5 are the three keywords in `columnModelFields`; the other eleven are
    // statistics.
    const fields = Array.from({ length: 14 }, (_, index) => (index >= 3 && index < 6 ? keyword : numbers));
    const half = [rows, fields.join(SeparatorFiner), ""].join(SeparatorMedium);
    return read(
      version +
        SeparatorModels +
        ["id", ...head, column.join(SeparatorMedium), ...edges, numbers, half, half].join(SeparatorBig),
    ).models[0];
  }

  it("read older versions", () => {
    // Four statistics follow the column here, and the last two are its horizontal offsets: "1;3"
    // is one value of 3, hence the average 3.
    expect(oldModel(9, ["1", "7"], ["a", "1", "p1"], ["1;1", "1;2", "1;3", "1;4"], "0", "2")).toMatchObject({
      PageBreak: "True",
      NumSuccessfulRows: 7,
      ColumnDescriptions: [
        { Alignment: "Right", OnFollowingPage: true, HorOffsetL: { Average: 3 }, HorOffsetR: { Average: 4 } },
      ],
    });
    // Version 1 stores sum, sum of squares and count. "30;308;3" has the mean 10 and the sample
    // deviation √((308 − 300) / 2) = 2, so it is read as 10, 8, 12. "5;25;1" has no spread and
    // gives 5 three times.
    expect(oldModel(1, [], ["a", "0"], ["5;25;1", "5;25;1"], "30;308;3", "2.5")).toMatchObject({
      NumSuccessfulRows: 4,
      rowCounts: { positive: 2, negative: 1 },
      LineDistance: { history: [10, 8, 12] },
      ColumnDescriptions: [{ HorOffsetL: { history: [5, 5, 5] } }],
    });
  });

  it("dump what they have learned", () => {
    // The `s` flag lets the dots run across lines, so this checks the start of the dump and one
    // statistics further down, not what lies between.
    expect(Dump(at(models, 0), container)).toMatch(
      /^Model begin: \w+\n\tSuccessfulRows: 4\n.*\t\t\tNumShortlines: Average: [\d.]+\. StdDev: .*?\(\d×\)\.\n/s,
    );
  });
});
