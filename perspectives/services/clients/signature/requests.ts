import { saveDocument } from "#base/file";
import { type JsonRecord, readCount, readList, readRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import {
  createAtService,
  getSignatureToken,
  isTokenFailure,
  removeAtService,
  type ServiceCall,
  signatureRequest,
  type TokenFailure,
} from "#perspectives/services/clients/tokens";
import { appContext, notify } from "#shell/context";
import { readServiceCredentials } from "#shell/credentials";
import {
  type Creation,
  type Expected,
  expectAnything,
  expectFilledFile,
  expectJson,
  expectStatus,
  type Lookup,
  type RequestOptions,
  request,
} from "#shell/net";
import type { PageQuery } from "#shell/perspective";
import { buildListFilterQuery, type FilterRow, type ListPage } from "#shell/widgets";
import { readDocument, type SignatureDocument } from "./document.ts";
import { isSameAddress, type Signer, toServiceSigner } from "./signer.ts";

export const signatureCredentials = () => readServiceCredentials("signature", appContext());

/** The address from which requests are sent. */
export const ownEmail = (): string => signatureCredentials().username || appContext().email;

/** A user action at the signature service. A missing token is reported like any other failure. */
export async function callSignature<Data>(
  call: ServiceCall,
  expected: Expected<Data>,
  options: RequestOptions = {},
): Promise<Result<Data> & { status?: number }> {
  const result = await signatureRequest({ ...call, isAction: true }, expected, options);
  return isTokenFailure(result) ? missingToken(result, options) : result;
}

/** Posts something new, without making it twice when an answer is lost. */
export async function create<Data>(
  call: Omit<ServiceCall, "method">,
  creation: Omit<Creation<Data>, "request">,
): Promise<Result<Data>> {
  const result = await createAtService(
    getSignatureToken,
    { ...call, method: "post", isAction: true },
    creation,
  );
  return isTokenFailure(result) ? missingToken(result, creation) : result;
}

function missingToken({ detail }: TokenFailure, options: RequestOptions): TokenFailure {
  if (!options.quiet) notify("error", `Error getting a valid Signature token|${detail}`);
  return { ...failure(`Error getting a valid Signature token. ${detail}`), detail };
}

const quiet = { quiet: true };

const expectPage = <Row>(read: (json: JsonRecord) => Row) =>
  expectJson(({ results, count }) => ({
    rows: readList(results).map(readRecord).map(read),
    total: readCount(count) ?? 0,
  }));

export const loadPage = <Row>(
  list: string,
  { page, rowsPerPage, signal }: Pick<PageQuery, "page" | "rowsPerPage"> & { signal?: AbortSignal },
  read: (json: JsonRecord) => Row,
  filter = "",
): Promise<Result<ListPage<Row>>> =>
  callSignature(
    { method: "get", url: `/api/v1/${list}/?limit=${rowsPerPage}&page=${page + 1}${filter}`, signal },
    expectPage(read),
    quiet,
  );

/** The first hundred documents, among which a new one is looked for. */
const loadFirstDocuments = () =>
  signatureRequest(
    { method: "get", url: "/api/v1/documents/?limit=100&page=1" },
    expectJson(({ results }) => (Array.isArray(results) ? results.map(readRecord) : null)),
    quiet,
  );

export const buildDocumentFilter = (filters: readonly FilterRow[]): string =>
  buildListFilterQuery(
    filters,
    { uuid: { eq: "q" }, name: { eq: "name", like: "q" }, signer_emails: { eq: "signer_emails", like: "q" } },
    "",
  );

/** With filters, the list is a search. */
export function loadDocuments(query: PageQuery): Promise<Result<ListPage<SignatureDocument>>> {
  const filter = buildDocumentFilter(query.filters);
  return loadPage(filter ? "documents-search" : "documents", query, readDocument, filter);
}

const documentPath = (uuid: string): string => `/api/v1/documents/${encodeURIComponent(uuid)}/`;

const expectDocument = expectJson((json) => (readText(json.uuid) ? readDocument(json) : null), 200, 201);

export interface Upload {
  /** In base64. */
  content: string;
  name?: string;
  link_expire_days?: number;
  events_callback_url?: string;
  /** Id of the library's object, by which its panel finds the document. */
  external_id?: string;
}

export const defaultDocumentName = "Document to sign.pdf";

/** Uploads a document, which nobody is asked to sign yet. Empty options are left out. */
export function uploadDocument(
  { content, name, ...options }: Upload,
  { signal, ...requestOptions }: RequestOptions & { signal?: AbortSignal } = {},
): Promise<Result<SignatureDocument>> {
  const fileName = name || defaultDocumentName;
  const externalId = options.external_id ?? "";
  const data = {
    file_from_content: content,
    file_from_content_name: fileName,
    ...Object.fromEntries(Object.entries(options).filter(([, value]) => value !== undefined && value !== "")),
  };
  const lookup: Lookup<SignatureDocument> = {
    load: loadFirstDocuments,
    madeAt: "created",
    madeBy: null,
    // The service tells neither who has uploaded a document nor its content, but the object of the library.
    sent: externalId ? { name: fileName, external_id: externalId } : data,
    read: (row) =>
      row.name === fileName && readText(row.external_id) === externalId && !row.signature_request
        ? readDocument(row)
        : null,
  };
  return create(
    { url: "/api/v1/documents/", data, signal },
    {
      ...requestOptions,
      expected: expectDocument,
      lookup,
      key: JSON.stringify(["signature", fileName, externalId]),
    },
  );
}

export interface Invitation {
  signers: readonly Signer[];
  subject: string;
  message: string;
}

export const createSignatureRequest = (
  { id, url }: SignatureDocument,
  { signers, subject, message }: Invitation,
) =>
  create(
    {
      url: "/api/v1/signature-requests/",
      data: {
        document: url,
        from_email: ownEmail(),
        subject,
        message,
        signers: signers.map(toServiceSigner),
      },
    },
    {
      ...quiet,
      expected: expectJson(({ uuid }) => readText(uuid) || null),
      key: url,
      lookup: {
        load: async () =>
          mapResult(await loadDocumentStatus({ uuid: id }), (found) =>
            found?.signature_request ? [readRecord(found.signaturedetails)] : [],
          ),
        madeAt: null,
        madeBy: null,
        sent: { from_email: ownEmail(), signers: signers.map(({ email }) => ({ email })) },
        read: ({ uuid }) => readText(uuid) || null,
      },
    },
  );

/** The newest document of a library object, else the one with the uuid; null if there is none. */
export async function loadDocumentStatus(
  { objectId, uuid }: { objectId?: string; uuid?: string },
  signal?: AbortSignal,
): Promise<Result<SignatureDocument | null>> {
  if (objectId) {
    const url = `/api/v1/documents/?external_id=${encodeURIComponent(objectId)}`;
    const page = await callSignature({ method: "get", url, signal }, expectPage(readDocument), quiet);
    return mapResult(page, ({ rows }) => rows[0] ?? null);
  }
  return uuid
    ? callSignature({ method: "get", url: documentPath(uuid), signal }, expectDocument, quiet)
    : success(null);
}

/** The service gives a request only to its sender. Others see what the document embeds. */
export async function loadSignatureRequest(
  { fromEmail, signature_request, signaturedetails }: SignatureDocument,
  signal: AbortSignal,
): Promise<Result<JsonRecord>> {
  const embedded = success(signaturedetails ?? { status: "notFound" });
  if (fromEmail !== "" && !isSameAddress(fromEmail, ownEmail())) return embedded;
  const url = `/api/v1/signature-requests/${encodeURIComponent(signature_request)}/`;
  const result = await callSignature(
    { method: "get", url, signal },
    expectJson((json) => json),
    quiet,
  );
  return result.status === 404 ? embedded : result;
}

export const deleteDocument = (uuid: string, force_delete: boolean): Promise<boolean> =>
  deleteEntry({ url: documentPath(uuid), data: { force_delete } }, async () => {
    const query = `&q=${encodeURIComponent(uuid)}`;
    const found = await loadPage("documents-search", { page: 0, rowsPerPage: 100 }, readDocument, query);
    return mapResult(found, ({ rows }) => rows.every(({ id }) => id !== uuid));
  });

/** Shows a failure. */
export async function deleteEntry(
  call: Omit<ServiceCall, "method">,
  isGone: () => Promise<Result<boolean>>,
): Promise<boolean> {
  const result = await removeAtService(
    getSignatureToken,
    { ...call, method: "delete", isAction: true },
    { expected: expectStatus(204), isGone },
  );
  if (isTokenFailure(result)) missingToken(result, {});
  return result.ok;
}

export async function downloadSignedFile(url: string, fileName: string): Promise<void> {
  const file = await request(
    { method: "get", url, headers: { Accept: "*/*" }, responseType: "blob", isAction: true },
    expectFilledFile(),
  );
  if (file.ok) saveDocument(fileName, file.data, "application/pdf");
}

/** Posts a test event, without credentials. */
export const testCallbackUrl = (url: string): Promise<Result<unknown>> =>
  request(
    {
      method: "post",
      url,
      headers: { "Content-Type": "application/json" },
      data: { event_type: "test" },
      timeout: 5000,
      isAction: true,
    },
    expectAnything,
  );
