/** One problem that the validation service finds in a model. */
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

/** The service speaks of attributes of the XML; the panel calls these fields otherwise. */
const renamed: readonly [start: string, word: string, name: string][] = [
  ["The id of", "id", "name"],
  ["The name of", "name", "displayName"],
  ["The targetNamespace of", "targetNamespace", "namespace"],
];

export function describeIssue({ defaultDescription = "" }: ValidationIssue): string {
  const rule = renamed.find(([start]) => defaultDescription.startsWith(start));
  return rule ? defaultDescription.replace(rule[1], rule[2]) : defaultDescription;
}
