import { type JsonRecord, readList, readRecord, readText } from "#base/json";

/** An address with placeholders in curly braces, and values for them. */
export interface LinkTemplate {
  urlTemplate: string;
  links: readonly Record<string, string>[];
}

/** A result of a publication: a file, or something for each page, such as its thumbnail. */
export interface Artifact {
  name: string;
  available: boolean;
  /** Null while the service doesn't say where the pages are. */
  pages: LinkTemplate | null;
  /** Null while the service doesn't say where the file is. */
  file: LinkTemplate | null;
  /** What a small artifact holds in place of an address. */
  content: JsonRecord;
}

/** A document that the publication service prepares for viewing, or an export of one. */
export interface Publication {
  id: string;
  /** "Pending", "Active", "Complete" or "Failed". */
  status: string;
  /** Name of the policy that says what is made of the document. */
  policy: string;
  created: string;
  /** Address and file name of the first source document. */
  source: { url: string; name: string };
  /** Why it failed. */
  errors: string[];
  /** Null when the answer lists none. */
  artifacts: readonly Artifact[] | null;
  /** The service's own record, as the viewer takes it. */
  record: JsonRecord;
}

/** Whether the service is still working on it. */
export const isPublishing = ({ status }: Publication): boolean =>
  !["Complete", "Failed", ""].includes(status);

const readTexts = (value: unknown): Record<string, string> =>
  Object.fromEntries(Object.entries(readRecord(value)).map(([key, text]) => [key, readText(text)]));

const embedded = (value: unknown, name: string): unknown => readRecord(readRecord(value)._embedded)[name];

function readArtifact(value: unknown): Artifact {
  const { name, available } = readRecord(value);
  const content = readRecord(embedded(value, "ac:get_artifact_content"));
  return {
    name: readText(name),
    available: available === true,
    pages: content._embedded ? readTemplate(readRecord(content._embedded), "urn:quennel:page_links") : null,
    file: content.contentLinks ? readTemplate(content, "contentLinks") : null,
    content: readRecord(content.content),
  };
}

const readTemplate = (content: JsonRecord, linksKey: string): LinkTemplate => ({
  urlTemplate: readText(content.urlTemplate),
  links: readList(content[linksKey]).map(readTexts),
});

function readSource(featureSettings: unknown): Publication["source"] {
  const sources = readList(featureSettings)
    .map(readRecord)
    .find(({ path }) => path === "/documents");
  const { url, filenameHint } = readRecord(readList(sources?.value)[0]);
  return { url: readText(url), name: readText(filenameHint) };
}

/** A publication from the service's answer, or from a rendition that keeps one. */
export function readPublication(answer: unknown): Publication {
  const record = readRecord(answer);
  const artifacts = embedded(record, "pa:get_publication_artifacts");
  return {
    id: readText(record.id),
    status: readText(record.status),
    policy: readText(readRecord(record.policy).name),
    created: readText(record.created),
    source: readSource(record.featureSettings),
    errors: readList(record.errors).map((error) => readText(readRecord(error).message ?? error)),
    artifacts: Array.isArray(artifacts) ? artifacts.map(readArtifact) : null,
    record,
  };
}
