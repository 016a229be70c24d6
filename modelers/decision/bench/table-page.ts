/*
 * Puts functions on `window` with which a benchmark opens decision tables of any number of rules.
 * `measureOpening` times the modeler or a plain HTML table of the same texts, and `showTable`
 * leaves a modeler open for edits.
 */
import { nextPaint, timeFrame } from "#base/frames";
import type { DecisionTableJson } from "../model/decision-table-json.ts";
import { cellsOf, column, table } from "../testing/tables.ts";
import "../define.ts";

/** Eight inputs and two outputs. */
function largeTable(rules: number): DecisionTableJson {
  const inputs = Array.from({ length: 8 }, (_, index) =>
    column(`in${index}`, index % 2 ? "number" : "string"),
  );
  // An input takes two cells, operator and value, so a rule has 18. The values differ throughout:
  // row 2, input 3 gets 2 * 8 + 3 = 19.
  const rule = (row: number) => [
    ...inputs.flatMap((_, index) => ["==", `${row * 8 + index}`]),
    `Refer to the claims desk, band ${row}`,
    "yes",
  ];
  return table(
    inputs,
    [column("band"), column("accepted")],
    ...Array.from({ length: rules }, (_, row) => rule(row)),
  );
}

function showModeler(decisionModel: DecisionTableJson) {
  const modeler = Object.assign(document.createElement("decision-modeler"), { decisionModel });
  document.body.append(modeler);
  return modeler;
}

async function measureOpening(rules: number, isPlain: boolean): Promise<number> {
  const json = largeTable(rules);
  const texts = cellsOf(json);
  document.body.replaceChildren();
  await nextPaint();
  const time = await timeFrame(() => {
    if (!isPlain) return void showModeler(json);
    const rows = texts.map((cells) => `<tr>${cells.map((text) => `<td>${text}</td>`).join("")}</tr>`);
    document.body.innerHTML = `<table>${rows.join("")}</table>`;
  });
  // Without this check, a modeler that drew nothing in time would count as a fast one.
  if (!isPlain && !document.body.firstElementChild?.shadowRoot?.querySelector("td"))
    throw new Error("No table is shown.");
  return time;
}

/** For the edits, which come as real key presses. */
const showTable = (rules: number): void => void showModeler(largeTable(rules));

Object.assign(window, { measureOpening, showTable, nextPaint });
