import { appContext } from "#shell/context";

/** Content in the storage service, as a rendition names it. */
export interface StoredContent {
  blob_id: string;
  /** Marks content of the storage's newer generation. */
  source?: "FILE_ID";
}

/** Download address of stored content. */
export const contentAddress = ({ blob_id, source }: StoredContent): string =>
  appContext().cssUrl + (source ? `/v3/files/${blob_id}/stream` : `/v2/content/${blob_id}/download`);

/** Where the publication service stores its output. */
export const publishingTarget = ({ blob_id, source }: StoredContent): string =>
  source
    ? "css-v3://upload?authzPolicy=delegateToSource"
    : `${appContext().cssUrl}/v2/content/${blob_id}/renditions`;
