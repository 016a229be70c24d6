import { readList, readNumber, readRecord, readText } from "#base/json";
import type { BodyReader } from "#modelers/kit";

/** One problem that the validation service or the host reports. */
export interface ValidationIssue {
  /** The resource id of the shape concerned. */
  readonly activityId?: string;
  readonly activityName?: string;
  readonly defaultDescription?: string;
  /** False for a problem that keeps the model from running. */
  readonly warning?: boolean;
  readonly validatorSetName?: string;
  /** The XML parser's message. */
  readonly problem?: string;
  readonly xmlLineNumber?: number;
  readonly xmlColumnNumber?: number;
}

/** A parsed `ValidationIssue`. */
export interface Issue {
  readonly shapeId: string;
  readonly name: string;
  readonly description: string;
  readonly isWarning: boolean;
  /** Empty unless the document isn't well-formed. */
  readonly parserMessage: string;
  readonly line: number | null;
  readonly column: number | null;
}

export const readIssues = (value: unknown): Issue[] =>
  readList(value).map((row) => {
    const issue = readRecord(row);
    return {
      shapeId: readText(issue.activityId),
      name: readText(issue.activityName),
      description: readText(issue.defaultDescription),
      isWarning: issue.warning === true,
      parserMessage: issue.validatorSetName === "XML parsing" ? readText(issue.problem) : "",
      line: readNumber(issue.xmlLineNumber),
      column: readNumber(issue.xmlColumnNumber),
    };
  });

/** Accepts a list with a 2xx status, or `validationErrors` with any status. Nothing else means "valid". */
export const readValidationAnswer: BodyReader<Issue[]> = (body, ok) => {
  if (ok && Array.isArray(body)) return readIssues(body);
  const issues = readIssues(readRecord(body).validationErrors);
  return issues.length > 0 ? issues : undefined;
};

/** The service names XML attributes; the property panel has other names for them. */
const fieldNames: readonly [start: string, attribute: string, field: string][] = [
  ["The id of", "id", "name"],
  ["The name of", "name", "displayName"],
  ["The targetNamespace of", "targetNamespace", "namespace"],
];

/** The description with the property panel's field names. */
export function replacePropertyText(description: string): string {
  const rule = fieldNames.find(([start]) => description.startsWith(start));
  return rule ? description.replace(rule[1], rule[2]) : description;
}

/** One line for each issue of an imported file, with its position. A parser message in first place stands alone. */
export const describeFileIssues = (issues: readonly Issue[]): string =>
  issues
    .map(({ parserMessage, description, line, column }, index) => {
      if (index === 0 && parserMessage) return parserMessage;
      const position = [line !== null && `line no: ${line}`, column !== null && `column no: ${column}`];
      return [description || parserMessage, ...position].filter(Boolean).join(", ");
    })
    .join("\n");
