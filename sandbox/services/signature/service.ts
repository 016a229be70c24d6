/*
 * Puts the signature service together. The API and the pages share one `Signing`, so a signer
 * answers the very request that the API sent, while brandings need just the store. The script is
 * open, since a page loads it without a token.
 */
import type { ServiceFactory } from "#sandbox/kernel";
import { apiRoutes } from "./api-routes.ts";
import { brandingRoutes } from "./brandings.ts";
import { signatureScript } from "./page-script.ts";
import { pageRoutes } from "./pages.ts";
import { Signing } from "./signing.ts";

/** Electronic signatures. Invitations go to the mailbox, each with its link to the signer's page. */
export const signature: ServiceFactory = (store, tokens, address) => {
  const signing = new Signing(store, tokens, address);
  return {
    name: "signature",
    routes: [
      ...apiRoutes(signing),
      ...brandingRoutes(store),
      ...pageRoutes(signing),
      {
        method: "GET",
        path: "/sdk/v1/signature.js",
        open: true,
        answer: () => ({
          status: 200,
          headers: { "content-type": "text/javascript" },
          body: signatureScript,
        }),
      },
    ],
  };
};
