/*
 * Stores the product name, help link, mail alias and logo that a contract shows to its signers,
 * and offers them for listing, creating, replacing and deleting. Creating and replacing share
 * `save`, which reads the whole form before it writes, so a refused form changes nothing. The
 * signature pages read the same collection through `brandingsOf`.
 */
import { randomUUID } from "node:crypto";
import { type Call, formBody, HttpError, malformed, type Route, type Store } from "#sandbox/kernel";
import { API, answerPage } from "./views.ts";

/** How the service's pages and mails present themselves. */
export interface Branding {
  uuid: string;
  contractId: string;
  product_name: string;
  help_link: string;
  display_help_option: boolean;
  email_alias: string;
  enable_email_alias: boolean;
  /** A data URL. */
  logo: string | null;
}

const MAX_LOGO_BYTES = 2 ** 20;

export const brandingsIn = (store: Store) => store.collection<Branding>("signature/brandings");

/** Newest first. The first one is in use. */
export const brandingsOf = (store: Store, contractId: string): Branding[] =>
  [...brandingsIn(store).values()].filter((branding) => branding.contractId === contractId).reverse();

/**
 * Callers never see the contract id.
 */
const view = ({ contractId: _, ...branding }: Branding) => branding;

export function brandingRoutes(store: Store): Route[] {
  const brandings = brandingsIn(store);

  // A branding of another contract gives the same 404 as an unknown one.
  function find({ params: { uuid = "" }, caller }: Call): Branding {
    const branding = brandings.get(uuid);
    if (branding?.contractId === caller.contractId) return branding;
    throw new HttpError(404, `There is no branding ${uuid}`, { errorCode: "NOT_FOUND" });
  }

  async function save(call: Call, { uuid, logo }: Pick<Branding, "uuid" | "logo">) {
    // The form is spread last, so a new logo wins over the one passed in. Every other field comes
    // from the form alone: a PUT that leaves out `help_link` empties it.
    const branding = { uuid, contractId: call.caller.contractId, logo, ...(await readForm(call)) };
    brandings.put(uuid, branding);
    return view(branding);
  }

  return [
    {
      method: "GET",
      path: `${API}/brandings`,
      answer: (call) => answerPage(call, brandingsOf(store, call.caller.contractId), view),
    },
    {
      method: "POST",
      path: `${API}/brandings`,
      answer: async (call) => ({ status: 201, body: await save(call, { uuid: randomUUID(), logo: null }) }),
    },
    {
      method: "PUT",
      path: `${API}/brandings/:uuid`,
      answer: async (call) => ({ status: 200, body: await save(call, find(call)) }),
    },
    {
      method: "DELETE",
      path: `${API}/brandings/:uuid`,
      answer(call) {
        brandings.delete(find(call).uuid);
        return { status: 204 };
      },
    },
  ];
}

/** A form without a logo leaves the stored one. */
async function readForm(call: Call) {
  const form = await formBody(call);
  // A missing field reads as an empty text, so just `product_name` is required.
  const text = (name: string) => String(form.get(name) ?? "").trim();
  if (!text("product_name")) throw malformed("product_name must be a text that isn't empty");
  // The pages use this as the target of a link, so other schemes such as `ftp:` are refused. An
  // empty text passes and means no link.
  if (!/^(https?:\/\/|$)/.test(text("help_link")))
    throw malformed("help_link must be an http or https address");
  return {
    product_name: text("product_name"),
    help_link: text("help_link"),
    display_help_option: text("display_help_option") === "true",
    email_alias: text("email_alias"),
    enable_email_alias: text("enable_email_alias") === "true",
    ...(form.has("logo") && { logo: await readLogo(form.get("logo")) }),
  };
}

async function readLogo(logo: unknown): Promise<string> {
  // A `logo` field sent as plain text isn't a Blob and is refused, and so is the empty file that a
  // browser sends when none was chosen.
  if (
    !(logo instanceof Blob && logo.type.startsWith("image/") && logo.size > 0 && logo.size <= MAX_LOGO_BYTES)
  ) {
    throw malformed("logo must be an image of at most 1 MB");
  }
  // The logo is kept inside the record as a data URL, so pages can show it without another
  // request.
  return `data:${logo.type};base64,${Buffer.from(await logo.arrayBuffer()).toString("base64")}`;
}
