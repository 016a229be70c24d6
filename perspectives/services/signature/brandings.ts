import { type JsonRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { expectStatus, send } from "#shell/net";
import type { PageQuery } from "#shell/perspective";
import { callService, loadPage } from "./requests.ts";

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

/** Without a new logo the form has no such part, so that the stored one stays. */
export function saveBranding(branding: Branding): Promise<Result<true>> {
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
  return callService(
    {
      method: uuid ? "put" : "post",
      url: pathOf(uuid),
      headers: { "Content-Type": "multipart/form-data" },
      data,
    },
    expectStatus(200, 201),
  );
}

export const deleteBranding = (uuid: string): Promise<Result<true>> =>
  callService({ method: "delete", url: pathOf(uuid) }, expectStatus(204));

/** Fetches a logo without credentials. It is no call of the platform, so the API Drawer doesn't record it. */
export async function checkLogoUrl(url: string): Promise<Result<File>> {
  const { data, headers, message } = await send(
    { method: "get", url, headers: { Accept: "*/*" }, responseType: "blob", timeout: 5000 },
    new AbortController().signal,
  );
  if (message !== undefined || !(data instanceof Blob)) {
    console.log("Image URL not reachable!");
    return failure("The image can't be reached at this address.");
  }
  console.log("Image URL is reachable.");
  const [type = ""] = headers["content-type"]?.split(";") ?? [];
  return success(new File([data], `logo.${type.split("/")[1] ?? "bin"}`, { type }));
}
