import { isRecord, type JsonRecord, readList, readRecord, readText } from "#base/json";

const headings = {
  psi: "---------PSI--------",
  pii: "---------PII--------",
  media: "---------IMAGE/VIDEO ANALYSIS--------",
};

/** Percent. A category or a term counts only above this weight or confidence. */
const minScore = 40;

/** The service spells the members of its answer in one of two ways. */
type Spelling = (name: string) => string;

const camelCase: Spelling = (name) => name;
const capitalized: Spelling = (name) => name.charAt(0).toUpperCase() + name.slice(1);

export const isHeading = (line: string): boolean => Object.values(headings).includes(line);

/** The findings of a risk scan, each section after its heading; null when the answer has no results. */
export function readFindings(answer: JsonRecord): string[] | null {
  if (answer.riskExtraction) return readSections(readRecord(answer.riskExtraction), camelCase);
  return readSections(answer, at(answer, "results", "tme", "result", "results") ? camelCase : capitalized);
}

function readSections({ results }: JsonRecord, spell: Spelling): string[] | null {
  if (!results) return null;
  const mined = at(results, "tme", "result");
  const categorizer = at(mined, spell("results"), "categorizer");
  const media = at(results, "ia", "result");
  const terms = at(mined, spell("results"), "finder", 0, "extract", 0, spell("extractedTerm"));
  const lines = [
    ...(categorizer ? [headings.psi, ...categoryLines(categorizer, spell)] : []),
    ...(mined ? [headings.pii, ...readList(terms).flatMap((term) => termLines(term, spell))] : []),
    ...(media ? [headings.media, ...mediaLines(at(media, spell("result")))] : []),
  ];
  return lines.length > 0 ? lines : null;
}

const categoryLines = (categorizer: unknown, spell: Spelling): string[] =>
  readList(at(categorizer, 0, spell("knowledgeBase")))
    .flatMap((base) => readList(at(base, spell("categories"), spell("category"))))
    .filter((category) => Number(at(category, "Weight")) > minScore)
    .map((category) => `${readText(at(category, "Name", 0))}: ${at(category, "Weight")}`);

function termLines(term: unknown, spell: Spelling): string[] {
  const isConfident = Number(at(term, spell("confidenceScore"))) > minScore;
  const found = readText(at(term, "normalized")) || readText(at(term, spell("mainTerm"), "value"));
  return [isConfident ? found : "", readText(at(term, spell("clientNormalized")))]
    .filter(Boolean)
    .map((value) => `${readText(at(term, spell("sourceID")))}: ${value}`);
}

const mediaLines = (analysis: unknown): string[] =>
  Object.entries(readRecord(analysis)).map(([key, value]) => `${key}: ${valueText(value)}`);

export const valueText = (value: unknown): string =>
  isRecord(value) || Array.isArray(value) ? JSON.stringify(value) : String(value);

/** The value at a path of member names and list positions. */
const at = (json: unknown, ...path: (string | number)[]): unknown =>
  path.reduce(
    (value, step) => (typeof step === "number" ? readList(value)[step] : readRecord(value)[step]),
    json,
  );
