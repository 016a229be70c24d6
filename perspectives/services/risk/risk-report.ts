import { isRecord, type JsonRecord, readNumber, readRecord, readText } from "#base/json";
import { valueText } from "./findings.ts";

/** A heading has only a main text: a group's is framed by "========", a section's by "--------". */
export interface ReportLine {
  label?: string;
  main: string;
  /** The risk, such as "high", which colors the line. */
  suffix?: string;
}

/** The scores from which a finding is a medium and a high risk, from 0 to 1. */
export interface Thresholds {
  medium: number;
  high: number;
}

const categories = { pii: "PII", psi: "PSI", image: "Image", video: "Video" };

export function riskReport(answer: JsonRecord, thresholds: Thresholds): ReportLine[] {
  const status = readText(readRecord(answer.header).documentRiskStatus);
  return [
    { main: "========General risk========" },
    { label: "Document risk status", main: status || "not available", suffix: status },
    { main: "========Detailed risk========" },
    ...categoryLines(answer, thresholds),
  ];
}

/** The findings of an answer, each category that has any after its heading. */
export function categoryLines({ result }: JsonRecord, thresholds: Thresholds): ReportLine[] {
  return Object.entries(categories).flatMap(([member, title]) => {
    const category = readRecord(result)[member];
    const lines = Array.isArray(category)
      ? category.map((entry) => entryLine(entry, thresholds))
      : Object.entries(readRecord(category)).map(([label, value]) => ({ label, main: valueText(value) }));
    return lines.length > 0 ? [{ main: `--------${title} risk--------` }, ...lines] : [];
  });
}

/** An entry of another format shows as it is, so that no finding is lost. */
function entryLine(entry: unknown, { medium, high }: Thresholds): ReportLine {
  const score = isRecord(entry) ? readNumber(entry.score) : null;
  if (score === null) return { main: valueText(entry) };
  const { name, value } = readRecord(entry);
  const suffix = score >= high ? "high" : score >= medium ? "medium" : "low";
  const rating = `${suffix}, ${Math.round(score * 100)}%`;
  return { label: readText(name), main: readText(value) ? `${value} (${rating})` : rating, suffix };
}

/** The error of a gateway or of the sign-in service; empty for any other body. */
export function riskServiceErrorText(body: unknown): string {
  const { error, error_description, fault } = readRecord(body);
  const { faultstring, detail } = readRecord(fault);
  const describe = (text: unknown, cause: unknown) =>
    (readText(text) && `Error: ${text}`) + (readText(cause) && ` (${cause})`);
  return describe(error, error_description) + describe(faultstring, readRecord(detail).errorcode);
}
