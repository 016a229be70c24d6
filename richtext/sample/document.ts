/*
 * Holds the HTML of a sample document about a damage claim, and a function that has its chart
 * drawn. The markup is a template filled by small helpers, whose line breaks and indentation are
 * turned into single blanks at the end. The table, the chart's stored data and the drawing all
 * read the same list of costs, so they can't disagree. The chart starts as an empty container, and
 * `drawChart` is called once an editor shows the document.
 */
import type { HtmlEditor } from "../define.ts";

/**
 * The labels go into the markup unescaped, and as JSON into an attribute in single quotes, so an
 * apostrophe or a tag in one would break it.
 */
const costs = [
  { label: "Drying", value: 480, color: "#f97316" },
  { label: "Pipe", value: 260, color: "#06b6d4" },
  { label: "Floor", value: 1150, color: "#14b8a6" },
];
const chartSize = { width: 560, height: 300 };

/**
 * The kind names both the row and its cells: "table-header" gives a `table-header-row` of
 * `table-header-cell` elements.
 */
const row = (kind: "table-header" | "table", ...cells: (string | number)[]) =>
  `<div class="${kind}-row">${cells.map((cell) => `<div class="${kind}-cell">${cell}</div>`).join("")}</div>`;

/**
 * The block as a whole is not editable, so the caret can't enter its text until something makes
 * the content editable.
 */
const textBlock = (text: string) =>
  `<div class="editor-block text-block" contenteditable="false" data-block-type="text">
    <div class="block-content">${text}</div>
  </div>`;

/** A piece from every plugin that writes markup. The chart lacks its picture until `drawChart`. */
export const sampleDocument = `
  <h1>Claim 2041: water damage</h1>
  <div class="format-text-block format-align-center" style="font-family: Georgia">Reported on 3 March</div>
  <div>The kitchen floor was <span class="format-bold">soaked</span> after
    <span class="commented-text" data-comment-id="cause">a pipe burst</span><span class="comment-marker"
      contenteditable="false" data-comment-id="cause"></span>.
    <span class="mention" contenteditable="false" data-user-id="ann">@ann</span> has estimated
    <a class="text-blue-500 hover:text-blue-700 underline" href="#costs" target="_self"
      contenteditable="false">the costs</a><sup class="footnote-ref" data-footnote-id="tax"
      contenteditable="false">[1]</sup> and calls the repair <span style="color: rgb(220, 38, 38);">urgent</span>.
  </div>
  <ul class="list-disc pl-8 my-4 space-y-2">
    <li class="pl-2">Dry the floor</li>
    <li class="pl-2">Replace the pipe</li>
  </ul>
  <div>${textBlock("A block is split, moved and resized as a whole. Right-click it.")}<br></div>
  <h2>Costs <a id="costs" href="#costs" class="anchor-link">#costs</a></h2>
  <div class="html-editor-table table-modern">
    ${row("table-header", "Work", "Cost")}
    ${costs.map(({ label, value }) => row("table", label, value)).join("")}
  </div>
  <div class="chart-wrapper my-4">
    <div class="chart-container" contenteditable="false" data-chart-type="bar"
      data-chart-data='${JSON.stringify(costs)}' data-chart-options="{}"
      style="width: ${chartSize.width}px; height: ${chartSize.height}px;"></div>
    <br>
  </div>
  <div class="code-block" id="code-block-total">
    <div class="code-header"><span class="code-language">javascript</span></div>
    <pre><code class="language-javascript"><span class="token keyword">const</span> <span
      class="token variable">total</span> <span class="token operator">=</span> <span
      class="token function">sum</span><span class="token punctuation">(</span><span
      class="token variable">costs</span><span class="token punctuation">)</span></code></pre>
  </div>
  <div>Select some text to format it, or put the caret here and insert a table, a chart or a block.</div>
  <div class="footnotes-section">
    <hr class="my-8">
    <h2 class="text-xl font-semibold mb-4">Footnotes</h2>
    <ol class="footnotes-list"><li id="footnote-tax"><p class="footnote-line">All amounts include tax</p></li></ol>
  </div>`.replace(/\n\s*/g, " ");

/** Has the charts plugin draw the sample's chart, unless it has its picture already. */
export function drawChart(editor: HtmlEditor): void {
  // The same size as in the container's style, so the picture fits the space that is kept for it.
  const detail = { type: "bar", data: costs, ...chartSize };
  // `:empty` matches a container without any child, so a drawn chart is skipped, and so is a
  // document without a chart. The container's tags must stay next to each other in the template,
  // since a blank between them would count as content. The event doesn't bubble and is sent to the
  // container itself.
  editor
    .getContainer()
    .querySelector(".chart-container:empty")
    ?.dispatchEvent(new CustomEvent("chartresize", { detail }));
}
