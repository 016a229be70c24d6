/*
 * Joins fixed sentences and the texts of two helpers into one Markdown text. The pieces are joined
 * without a separator, so they carry their own line breaks. The token section follows the same
 * order of cases as platformToken: a token in each call, a variable that is replaced by hand, then
 * a token fetched by password or by the collection's sign-in. A change to those cases there needs
 * the matching sentence here.
 */
import { installationSetting } from "#shell/settings";
import type { CollectionOptions } from "./collection.ts";

/** The text that explains an exported collection where it is opened. */
export const buildExportMarkdown = (options: CollectionOptions): string =>
  [
    "# Orvessa Lumetry Application export\n\n",
    "This is the export of the KZR Lumetry calls inside the API Drawer. For more information and documentation, ",
    `go to [Orvessa Developer Website](${installationSetting("REACT_APP_DEV_URL")})\n\n`,
    "## Authentication/Authorization\n\n### Token:\n\n",
    explainToken(options),
    explainAuthentication(options),
    "\n\n### Backend calls:\n\n> The backend calls will carry the respective token. ",
    options.withAuthentication
      ? "If application config contains the right configurations, the authentication calls have been exported for you."
      : "Once it will expire, you will need to refresh it from the respective service.",
  ].join("");

function explainToken({ useVariables, tokenVariable, withAuthentication, kind }: CollectionOptions): string {
  // Checked first, because the token variable is named only in the cases below.
  if (!useVariables)
    return "> The Access Token is stored in each call as is. Once it will expire, you will need to copy-paste a new token in each call. \n ";
  if (!withAuthentication)
    return `> The Access Token is a collection variable called **${tokenVariable}**. In order to change it, go to the _Variables_ tab and paste a new value. It will be used by all calls. \n `;
  // With "password" a request fills the variable. Otherwise the calls carry no header of their own
  // and take the token from the collection, so there is no variable to name.
  return kind === "password"
    ? `> The Access Token is a collection variable called **${tokenVariable}**. \n `
    : "> The Access Token is inherited from the Collection's Authorization method. \n";
}

function explainAuthentication({ withAuthentication, kind }: CollectionOptions): string {
  // An empty text vanishes in the join, so the section on backend calls follows the token's
  // directly.
  if (!withAuthentication) return "";
  const steps =
    kind === "password"
      ? "> Go to the Collection's _Variables_ tab and check or update the required variables like client id, username, etc.  \nGo to the first call in collection (_get-access-token_) and run it in order to get a new token. The token will automatically be stored in the token collection variable. \n"
      : "> Go to the Collection's _Authorization_ tab and click on **Get New Access Token** at the bottom. After successfully getting the new token, you can run all the calls in the collection.";
  return `### Authenticating:\n\n${steps}`;
}
