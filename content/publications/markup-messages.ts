import { type JsonRecord, readList, readRecord, readText } from "#base/json";

export const markupsPath = "/markup/api/v1/graphql";

const fields = `id type version source page author title tags exportMetadata hyperlink createdTimeStamp
modifiedTimeStamp deleted parent root groupId category pageExtents points matrix scale add inline stroke fill color
rectangles font size foregroundColor backgroundColor italic bold underline text angle comment status redactionColor
reasons adds peeks takeoffColor measureType system units precision takeoff stampName stampCategoryName stampExtents
stampHeightInches stampToInches rasterUri imageWidth imageHeight urn dataImage name mimeType bitDepth byteSize
encoding`;

/** The body that asks for the markups of a source. */
export const markupsQuery = (source: string) => ({
  operationName: null,
  variables: { source },
  query: `query ($source: String!) {
  markups(source: $source) { ...fields ... on Group { markups { ...fields } } }
}
fragment fields on Markup { ${fields} }`,
});

/** The body that saves markups. One with `deleted` true is deleted. */
export const saveMutation = (markups: JsonRecord[]) => ({
  operationName: null,
  variables: { markups },
  query: `mutation ($markups: [JSON!]!) {
  saveMarkups(input: { markups: $markups }) { saved { id } errors { markup { id } error } }
}`,
});

export const readMarkups = (answer: JsonRecord): JsonRecord[] =>
  readList(readRecord(answer.data).markups).map(readRecord);

/** The service reports failures with status 200: of the whole request, or of single markups. */
export function readMarkupError({ errors, data }: JsonRecord): string | undefined {
  const [first] = [errors, readRecord(readRecord(data).saveMarkups).errors].flatMap(readList).map(readRecord);
  return first && readText(first.message ?? first.error);
}
