import { randomUUID } from "node:crypto";
import { buffer } from "node:stream/consumers";
import { asFields, type Fields, malformed, optionalList, requireText } from "#sandbox/kernel";
import type { Files, StoredFile } from "#sandbox/services/storage";
import { drawPages } from "./pages.ts";
import type { FeatureSetting, Publication, PublishedDocument } from "./publication.ts";

const SOURCE = /\/(?:v3\/files|v2\/content)\/([^/?]+)/;
const EXPORTS = { pdfExport: "pdf", tiffExport: "tif" } as const;
const SIZES = { pdf: 120_000, tif: 2_400_000 };
const MIME_TYPES = { pdf: "application/pdf", tif: "image/tiff" };

/** Publishes the document that a request names. */
export async function publish(files: Files, contractId: string, body: Fields): Promise<Publication> {
  const policy = asFields(body.policy, "policy");
  requireText(policy, "name");
  const tags = optionalList(body, "tags").map((tag) => asFields(tag, "A tag"));
  const featureSettings = optionalList(body, "featureSettings").map(readSetting);
  const sources = featureSettings.find(({ path }) => path === "/documents")?.value;
  const source = Array.isArray(sources) ? sources[0] : undefined;
  const { url, filenameHint } = asFields(source, "The source at /documents");
  if (typeof url !== "string") throw malformed("The source at /documents needs a url");
  const file = files.get(SOURCE.exec(url)?.[1] ?? "");
  return {
    id: randomUUID(),
    contractId,
    created: new Date().toISOString(),
    policy: policy as unknown as Publication["policy"],
    tags,
    featureSettings,
    ...(file && { document: await prepare(files, file, filenameHint, tags[0]) }),
  };
}

/** Bytes of a document that are read for its pages. */
const READ_AT_MOST = 20_000_000;

export async function pagesOf(files: Files, file: StoredFile): Promise<string[]> {
  const content = await buffer(files.read(file, 0, Math.max(0, Math.min(file.size, READ_AT_MOST) - 1)));
  return drawPages(content, file.mimeType, file.name);
}

async function prepare(
  files: Files,
  file: StoredFile,
  hint: unknown,
  tag: Fields = {},
): Promise<PublishedDocument> {
  const name = typeof hint === "string" && hint ? hint : file.name;
  const format = EXPORTS[tag.cantrixView as keyof typeof EXPORTS];
  const pages = await pagesOf(files, file);
  return {
    name,
    fileId: file.id,
    pageCount: pages.length,
    ...(format && { export: { format, fileId: exportFile(files, file, name, format) } }),
  };
}

/** A file that has the wanted format already is its own export; of others the export holds the name. */
function exportFile(files: Files, file: StoredFile, name: string, format: "pdf" | "tif"): string {
  if (file.mimeType === MIME_TYPES[format]) return file.id;
  const id = randomUUID();
  const size = SIZES[format];
  const title = name.replace(/\.\w+$/, "");
  files.put({
    id,
    name: `${title}.${format}`,
    mimeType: MIME_TYPES[format],
    size,
    generation: file.generation,
    sample: { format, size, title, topic: "report", facts: { "Exported from": name }, variant: 0 },
  });
  return id;
}

function readSetting(given: unknown): FeatureSetting {
  const setting = asFields(given, "A feature setting");
  requireText(asFields(setting.feature, "feature"), "name");
  requireText(setting, "path");
  return setting as unknown as FeatureSetting;
}
