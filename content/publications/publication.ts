import { type JsonRecord, readList, readRecord, readText } from "#base/json";

/** A result of a publication in pages, such as their thumbnails. */
export interface Artifact {
  name: string;
  available: boolean;
  /** Null while the service doesn't say where the pages are. */
  pages: { urlTemplate: string; links: readonly Record<string, string>[] } | null;
}

/** A document that the publication service prepares for viewing. */
export interface Publication {
  id: string;
  /** "Pending", "Active", "Complete" or "Failed". */
  status: string;
  /** Name of the policy that says what is made of the document. */
  policy: string;
  /** Null when the answer lists none. */
  artifacts: readonly Artifact[] | null;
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
    pages: content._embedded ? readPages(readRecord(content._embedded)) : null,
  };
}

const readPages = (pages: JsonRecord): Artifact["pages"] => ({
  urlTemplate: readText(pages.urlTemplate),
  links: readList(pages["urn:quennel:page_links"]).map(readTexts),
});

/** A publication from the service's answer, or from a rendition that keeps one. */
export function readPublication(answer: unknown): Publication {
  const { id, status, policy } = readRecord(answer);
  const artifacts = embedded(answer, "pa:get_publication_artifacts");
  return {
    id: readText(id),
    status: readText(status),
    policy: readText(readRecord(policy).name),
    artifacts: Array.isArray(artifacts) ? artifacts.map(readArtifact) : null,
  };
}
