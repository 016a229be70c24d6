/** The last step of an extraction: settles which candidates are rows, then gives their text cells all lines. */
import { at, minBy, takeOut } from "../arithmetic.ts";
import { TableLineCosts } from "../cells/costs.ts";
import { groupByPage, type TableLine } from "../cells/line.ts";
import { countDefects } from "../model/features.ts";
import type { TableModel } from "../model/table-model.ts";
import type { FulltextContainer } from "../page/fulltext.ts";
import type { GeowordStore } from "../page/geoword-store.ts";
import { Rectangle } from "../page/rectangle.ts";
import type { TableParams } from "../params.ts";
import { addMissingNumbers } from "./missing-numbers.ts";
import { withoutOtherTables } from "./other-tables.ts";
import { RemoveOverlappingLines } from "./overlaps.ts";
import { RemoveLineOutliers, SelectBestCluster, TryToFillInSomeDubiousLines } from "./row-filters.ts";
import { reconcileWithSums } from "./short-rows.ts";
import { isMoney, readAmount } from "./sums.ts";
import { growTextCells } from "./text-cells.ts";

/** The rows that an extraction accepted, and those that it kept apart. */
export interface Candidates {
  found: TableLine[];
  doubtful: TableLine[];
}

/** So many cells in their places are a row, however far it lies from the others. */
const convincingCells = 4;

/** Rows that no longer have their model's shape, such as merged ones, pass unchanged. */
export function FinishExtractLines(
  models: readonly TableModel[],
  { found, doubtful }: Candidates,
  container: FulltextContainer,
  params: TableParams,
): TableLine[] {
  const finished = models.flatMap((model) => {
    const own = {
      found: found.filter((line) => isOf(model, line)),
      doubtful: doubtful.filter((line) => isOf(model, line)),
    };
    if (model.PageBreak !== "False") return own.found;
    const lines = selectRows(model, own, container, model.NumColumns === 1 ? params.OneColumnMode() : params);
    addMissingNumbers(model, lines, container, params);
    growTextCells(model, lines, container, params);
    return lines;
  });
  return finished.concat(found.filter((line) => !models.some((model) => isOf(model, line))));
}

const isOf = (model: TableModel, line: TableLine) =>
  line.CreatorModelId === model.Id &&
  line.Cells.every((cell, index) => !cell || cell.ColumnDescription === model.ColumnDescriptions[index]);

function selectRows(
  model: TableModel,
  { found, doubtful }: Candidates,
  container: FulltextContainer,
  params: TableParams,
): TableLine[] {
  const otherColumns = unconfirmedColumns(
    found.filter((line) => line.Confirmed),
    container,
    params,
  );
  const allowed = model.allowedDefects(otherColumns.length);
  const defects = (line: TableLine) => (line.Confirmed ? 0 : Math.floor(countDefects(line, model, params)));
  // A line that lacks its amount and something else tells more about the row above, such as its parts. One with
  // words for all its numbers is a heading, and a whole number among amounts with two decimals is a count or a rate.
  const amounts = model.amountColumn;
  const decimalsOf = (line: TableLine) => readAmount(line.Cells[amounts]?.Value ?? "")?.decimals;
  const areMoney = found.every((line) => !line.Confirmed || decimalsOf(line) === 2);
  const hasNumber = ({ Cells }: TableLine) =>
    model.Positive.ColumnModels.some(({ isText }, index) => !isText && /\d/.test(Cells[index]?.Value ?? ""));
  const isDetail = (line: TableLine) => {
    const amount = line.Cells[amounts];
    if (line.Confirmed || amounts < 0) return false;
    if (holdsAmountAsText(model, line)) return true;
    if (!amount) return defects(line) > 1;
    return hasDigit(amount) ? areMoney && decimalsOf(line) === 0 : !hasNumber(line);
  };
  const wasAccepted = new Set(found);

  const rows = [
    ...groupByPage(
      [...found, ...doubtful.filter((line) => isPlausible(line, params))].filter((line) => !isDetail(line)),
    ),
  ].flatMap(([number, candidates]) => {
    const page = container.GetNthPage(number);
    if (!page) return [];
    const flaws = (line: TableLine) => defects(line) + countEmptyColumns(line, otherColumns, page);
    const isConvincing = (line: TableLine) => line.presentCells.length - defects(line) >= convincingCells;
    // A misread character or a missing cell is no reason to lose a row that is otherwise sound.
    const sound = takeOut(
      candidates,
      (line) =>
        line.Confirmed ||
        (wasAccepted.has(line) && isConvincing(line)) ||
        (flaws(line) <= allowed && defects(line) <= model.allowedDefects() + 1),
    );
    const accepted = RemoveOverlappingLines(sound, [model], params);

    const reference = minBy(accepted, defects);
    const columns = alignedColumns(model);
    for (const line of accepted) line.ComputeHorizontalOffset(reference ?? line, columns);
    const cluster = SelectBestCluster(accepted, params);
    const near = new Set(RemoveLineOutliers(model, cluster, params));
    const entries = model.numRequiredColumns + otherColumns.length;
    const lines = cluster.filter(
      (line) => near.has(line) || (entries >= convincingCells && flaws(line) === 0),
    );
    const body = withoutTotals(
      model,
      lines,
      (line) => line.Confirmed || flaws(line) <= (isConvincing(line) ? 1 : 0),
      page,
    );
    const gapFillers = candidates.filter((line) => flaws(line) <= Math.min(allowed + 1, entries - 3));
    return TryToFillInSomeDubiousLines(model, body, gapFillers, params);
  });
  return endTable(model, rows, container, params);
}

const holdsAmountAsText = ({ Positive }: TableModel, { Cells }: TableLine) =>
  Positive.ColumnModels.some(({ isText }, index) => isText && isMoney(Cells[index]?.Value ?? ""));

/** Leaves out the lines of other tables and the sums, and adds rows that lack many cells. */
export function endTable(
  model: TableModel,
  rows: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): TableLine[] {
  if (params.UseExternalCells || model.Shared) return [...rows];
  const confirmed = rows.filter((line) => line.Confirmed);
  const otherColumns = unconfirmedColumns(confirmed, container, params);
  const isBare = (line: TableLine) => {
    const page = line.presentCells.length <= 2 && container.GetNthPage(line.PageNumber);
    return !!page && countEmptyColumns(line, otherColumns, page) === otherColumns.length;
  };
  return reconcileWithSums(model, withoutOtherTables(rows, container, params), isBare, container, params);
}

/** Whatever cells it lacks, the row resembles the true rows more than the false ones. */
const isPlausible = ({ Costs }: TableLine, params: TableParams) =>
  Costs instanceof TableLineCosts &&
  Costs.ProbabilityAgainstAntimodel >= 0.5 &&
  Costs.CostsTotal <= 2 * params.MaxLineCosts;

/** Text begins at the left of its column, even where the rows haven't shown that. */
const alignedColumns = ({ Positive }: TableModel) =>
  Positive.ColumnModels.map(({ Description, isText }) => ({
    OnFollowingPage: Description.OnFollowingPage,
    Alignment: isText && Description.Alignment === "Undetermined" ? ("Left" as const) : Description.Alignment,
  }));

/** A place where all confirmed rows have entries that the user left out. A total line has none there. */
interface OtherColumn {
  zone: Rectangle;
  holdsNumbers: boolean;
}

const hasDigit = ({ Value }: { Value: string }) => /\d/.test(Value);

function unconfirmedColumns(
  confirmed: readonly TableLine[],
  container: FulltextContainer,
  params: TableParams,
): OtherColumn[] {
  const [first = [], ...others] = confirmed.slice(-5).map((line) => {
    const page = container.GetNthPage(line.PageNumber);
    if (!page) return [];
    const level = levelOf(line);
    const zones = line.presentCells.map(
      ({ Zone }) => new Rectangle(Zone.Left, level.Top, Zone.Width, level.Height),
    );
    const captured = page.ExpandHorizontallyUntilGaps(zones);
    return page
      .GetGeowordCandidates(page.band(level.Top, level.Bottom))
      .filter(
        ({ Zone }) =>
          page.GetWhiteLeft(Zone) > params.ShortlineGap &&
          !captured.some((zone) => zone.IntersectsWith(Zone)),
      );
  });
  if (!others.length) return [];
  return first.flatMap((word) => {
    const column = word.Zone.widen(params.TextHeight);
    const entries = others.map((words) => words.find(({ Zone }) => column.HorizontalOverlap(Zone) > 0));
    if (!entries.every((entry) => entry !== undefined)) return [];
    return { zone: word.Zone, holdsNumbers: [word, ...entries].every(hasDigit) };
  });
}

/** The line of the row's last cell, which is usually its amount, with room for skew. */
function levelOf({ presentCells }: TableLine): Rectangle {
  const { Zone } = at(presentCells, presentCells.length - 1);
  const beside = presentCells.filter((cell) => !cell.Value.includes("\n") && cell.Zone.VerticalOverlap(Zone));
  return Rectangle.UnionAll([Zone, ...beside.map((cell) => cell.Zone)]);
}

function countEmptyColumns(line: TableLine, columns: readonly OtherColumn[], page: GeowordStore): number {
  if (!columns.length) return 0;
  const own = line.presentCells.map(({ Zone }) => Zone);
  const { Top, Height } = levelOf(line);
  const hasEntry = ({ zone, holdsNumbers }: OtherColumn) =>
    page
      .GetGeowordCandidates(new Rectangle(zone.Left, Top, zone.Width, Height).widen(zone.Height), own)
      .some((word) => !holdsNumbers || hasDigit(word));
  return columns.filter((column) => !hasEntry(column)).length;
}

/**
 * Tax and total lines can pass for rows with a cell missing. After the last sure row of a page, such rows
 * count only up to the first entry in the column of amounts that belongs to no row.
 */
function withoutTotals(
  model: TableModel,
  lines: readonly TableLine[],
  isSure: (line: TableLine) => boolean,
  page: GeowordStore,
): TableLine[] {
  const amounts = model.ColumnDescriptions[model.amountColumn];
  const lastSure = lines.findLastIndex(isSure);
  if (lastSure < 0) return lines.length > 1 ? [...lines] : [];
  const end = lines.findIndex((line, index) => {
    if (!amounts || index <= lastSure) return false;
    const previous = at(lines, index - 1);
    const between = Rectangle.FromEdges(
      amounts.HorOffsetL.Average,
      previous.Bottom,
      amounts.HorOffsetR.Average,
      line.Top,
    );
    const cells = [...previous.presentCells, ...line.presentCells].map(({ Zone }) => Zone);
    return page.GetGeowordCandidates(between, cells).length > 0;
  });
  return lines.slice(0, end < 0 ? undefined : end);
}
