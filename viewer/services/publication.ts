import { type JsonRecord, readList, readNumber, readRecord, readText } from "#base/json";
import { boxOfSize, type WorldBox } from "./page-geometry.ts";

/** A document that the publication service has turned into pages and artifacts. */
export interface Publication {
  id: string;
  /** "Complete", "Failed", or any other text while the service works on it. */
  status: string;
  tags: JsonRecord[];
  /** Why it failed. */
  errors: string[];
  /** What the service didn't do as it was asked. */
  warnings: string[];
  /** The first of the documents that it was made from. */
  source: { url: string; formatHint: string; filenameHint: string };
  pageCount: number;
  /** By page index, as far as the service tells them. */
  pageBoxes: (WorldBox | undefined)[];
  artifacts: Record<string, Artifact>;
}

interface Artifact {
  urlTemplate: string;
  /** The values of the template's placeholders: those of the whole artifact, and those of each page. */
  values: JsonRecord;
  pageValues: JsonRecord[];
}

export function readPublication(record: unknown): Publication {
  const { id, status, tags, errors, warnings, featureSettings, _embedded } = readRecord(record);
  const documents = readRecords(featureSettings).find(({ path }) => path === "/documents");
  const source = readRecord(readList(documents?.value)[0]);
  const contents = new Map(
    readRecords(readRecord(_embedded)["pa:get_publication_artifacts"]).map((artifact) => [
      readText(artifact.name),
      readRecord(readRecord(artifact._embedded)["ac:get_artifact_content"]),
    ]),
  );
  const docInfo = readRecord(contents.get("docInfo")?.content);
  return {
    id: readText(id),
    status: readText(status),
    tags: readRecords(tags),
    errors: readMessages(errors),
    warnings: readMessages(warnings),
    source: {
      url: readText(source.url),
      formatHint: readText(source.formatHint),
      filenameHint: readText(source.filenameHint),
    },
    pageCount: readNumber(docInfo.pageCount) ?? 0,
    pageBoxes: readRecords(docInfo.pages).map(readPageBox),
    artifacts: Object.fromEntries([...contents].map(([name, content]) => [name, readArtifact(content)])),
  };
}

export const isFinished = ({ status }: Publication): boolean => status === "Complete" || status === "Failed";

/** The address of an artifact, or of one page of it. Undefined while the service hasn't made it. */
export function artifactUrl(publication: Publication, name: string, index?: number): string | undefined {
  const artifact = publication.artifacts[name];
  const pageValues = index === undefined ? {} : artifact?.pageValues[index];
  if (!artifact?.urlTemplate || !pageValues) return undefined;
  const values = { ...artifact.values, ...pageValues };
  return artifact.urlTemplate.replace(/\{([^{}]+)\}/g, (_, key: string) => readText(values[key]));
}

const readRecords = (value: unknown) => readList(value).map(readRecord);

const readMessages = (value: unknown) =>
  readList(value).map((entry) => readText(entry) || readText(readRecord(entry).message));

function readPageBox(page: JsonRecord): WorldBox | undefined {
  const [width, height] = [readNumber(page.width) ?? 0, readNumber(page.height) ?? 0];
  return width > 0 && height > 0 ? boxOfSize({ width, height }) : undefined;
}

function readArtifact(content: JsonRecord): Artifact {
  const paged = readRecord(content._embedded);
  return {
    urlTemplate: readText(paged.urlTemplate) || readText(content.urlTemplate),
    values: Object.assign({}, ...readRecords(content.contentLinks)),
    pageValues: readRecords(paged["urn:quennel:page_links"]),
  };
}

/** The feature setting that names the documents of a publication. */
export const sourcesFeature = (...sources: Publication["source"][]) => ({
  feature: { name: "LoadSources", namespace: "orvessa.publishing.sources" },
  path: "/documents",
  value: sources,
});
