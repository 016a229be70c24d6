import { readList, readNumber, readRecord, readText } from "#base/json";

/** One problem that the validation service, or the host, finds in a model. */
export interface ValidationIssue {
  /** The resource id of the shape concerned. */
  readonly activityId?: string;
  readonly activityName?: string;
  readonly defaultDescription?: string;
  /** False for what keeps the model from running. */
  readonly warning?: boolean;
  readonly validatorSetName?: string;
  /** The parser's own words, for a document that it couldn't read. */
  readonly problem?: string;
  readonly xmlLineNumber?: number;
  readonly xmlColumnNumber?: number;
}

/** The same, with every field there. */
export interface Issue {
  readonly shapeId: string;
  readonly name: string;
  readonly description: string;
  readonly isWarning: boolean;
  /** Says also where it is. */
  readonly parserProblem: string;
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
      parserProblem: issue.validatorSetName === "XML parsing" ? readText(issue.problem) : "",
      line: readNumber(issue.xmlLineNumber),
      column: readNumber(issue.xmlColumnNumber),
    };
  });

/** The service speaks of attributes of the XML; the panel calls these fields otherwise. */
const renamed: readonly [start: string, word: string, name: string][] = [
  ["The id of", "id", "name"],
  ["The name of", "name", "displayName"],
  ["The targetNamespace of", "targetNamespace", "namespace"],
];

/** For a problem of the diagram. */
export function describeInModel({ description }: Issue): string {
  const rule = renamed.find(([start]) => description.startsWith(start));
  return rule ? description.replace(rule[1], rule[2]) : description;
}

/** For a problem of a document, where the reader has to find the place. */
export function describeInFile({ parserProblem, description, line, column }: Issue): string {
  if (parserProblem) return parserProblem;
  const place = [line && `line no: ${line}`, column && `column no: ${column}`];
  return [description.replace(/\.$/, ""), ...place].filter(Boolean).join(", ");
}
