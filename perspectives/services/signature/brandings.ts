import { type JsonRecord, readText } from "#base/json";
import { failure, mapResult, type Result, success } from "#base/result";
import { callSignature, create, deleteEntry, loadPage } from "#perspectives/services/clients/signature";
import { notify } from "#shell/context";
import { expectFilledFile, expectStatus, readPages, send, toResult } from "#shell/net";
import type { PageQuery } from "#shell/perspective";
import { type FormFields, saveChanges } from "#shell/widgets";

/** How the service's pages and mails present themselves. */
export interface Branding {
  /** "" for a new one. */
  uuid: string;
  product_name: string;
  help_link: string;
  display_help_option: boolean;
  email_alias: string;
  /** Address of the stored logo. */
  logo: string;
  /** A new logo and its file name, while the branding is edited. */
  imgBlob: Blob | null;
  imgName: string;
}

export const readBranding = (json: JsonRecord): Branding => ({
  uuid: readText(json.uuid),
  product_name: readText(json.product_name),
  help_link: readText(json.help_link),
  display_help_option: json.display_help_option === true,
  email_alias: readText(json.email_alias),
  logo: readText(json.logo),
  imgBlob: null,
  imgName: "",
});

export const loadBrandings = (query: PageQuery) => loadPage("brandings", query, readBranding);

const pathOf = (uuid: string): string => `/api/v1/brandings/${uuid && `${encodeURIComponent(uuid)}/`}`;

/** All brandings as the service sends them. */
const readStoredBrandings = () =>
  readPages(async (page) => {
    const part = await loadPage("brandings", { page, rowsPerPage: 1000 }, (json) => json);
    return mapResult(part, ({ rows, total }) => ({ rows: [...rows], total }));
  });

/** A branding as it is stored now; null if it is gone. The service has no address for a single one. */
async function readStoredBranding(uuid: string): Promise<Result<Branding | null>> {
  const all = await readStoredBrandings();
  if (!all.ok) notify("error", all.reason);
  return mapResult(all, (rows) => rows.map(readBranding).find((branding) => branding.uuid === uuid) ?? null);
}

/** Stores what differs from what the user `began` with; the service replaces the whole branding. */
export const changeBranding = (
  began: Branding,
  edited: Branding,
  fields: FormFields<Branding>,
  signal: AbortSignal,
): Promise<boolean> =>
  saveChanges({
    name: began.product_name,
    original: began,
    edited,
    fields,
    read: () => readStoredBranding(began.uuid),
    write: async (values) => (await saveBranding(values, signal)).ok,
    signal,
  });

/** Without a new logo the form has no such part, so that the stored one stays. */
export async function saveBranding(branding: Branding, signal: AbortSignal): Promise<Result<true>> {
  const { uuid, imgBlob, imgName, product_name, help_link, display_help_option, email_alias } = branding;
  const data = new FormData();
  if (imgBlob) data.set("logo", imgBlob, imgName);
  const fields = {
    product_name,
    help_link,
    display_help_option,
    email_alias,
    enable_email_alias: email_alias !== "",
  };
  for (const [name, value] of Object.entries(fields)) data.set(name, String(value));
  const call = { url: pathOf(uuid), headers: { "Content-Type": "multipart/form-data" }, data };
  const expected = expectStatus(200, 201);
  if (uuid) return callSignature({ ...call, method: "put" }, expected);
  // A branding has no creation time, so the new one is told by a uuid that wasn't there before.
  const before = await readStoredBrandings();
  if (signal.aborted) return failure("Nothing was saved.");
  const isNew = (row: JsonRecord) => before.ok && before.data.every((known) => known.uuid !== row.uuid);
  return create(call, {
    expected,
    lookup: {
      load: readStoredBrandings,
      madeAt: null,
      madeBy: null,
      sent: { product_name, help_link, display_help_option, email_alias },
      read: (row) => (row.product_name === product_name.trim() && isNew(row)) || null,
    },
    key: `branding ${product_name}`,
    values: [fields, imgName],
  });
}

export const deleteBranding = (uuid: string): Promise<boolean> =>
  deleteEntry({ url: pathOf(uuid) }, async () =>
    mapResult(await readStoredBrandings(), (rows) => rows.every((row) => row.uuid !== uuid)),
  );

/** Fetches a logo without credentials. It is no call of the platform, so the API Drawer doesn't record it. */
export async function checkLogoUrl(url: string): Promise<Result<File>> {
  const response = await send(
    { method: "get", url, headers: { Accept: "*/*" }, responseType: "blob", timeout: 5000 },
    new AbortController().signal,
  );
  const image = toResult(response, expectFilledFile());
  if (!image.ok) {
    console.log("Image URL not reachable!");
    return failure("No image can be reached at this address.");
  }
  console.log("Image URL is reachable.");
  const [type = ""] = image.headers["content-type"]?.split(";") ?? [];
  return success(new File([image.data], `logo.${type.split("/")[1] ?? "bin"}`, { type }));
}
