/*
 * Serves the start page, which lists the settings a developer copies into the app, the credentials
 * for access without a sign-in page, and a button that resets the sample data. The values are
 * looked up in the tenant's sample applications for each request, so the page follows changes to
 * that data.
 */
import { html, page, type ServiceFactory } from "#sandbox/kernel";
import { regionAddress } from "#sandbox/services/admin";
import {
  applications,
  mainSubscription,
  type Subscription,
  samplePassword,
  secondSubscription,
} from "#sandbox/tenant";

/** What a browser shows at the sandbox's address. */
export const home: ServiceFactory = () => ({
  name: "home",
  routes: [
    {
      method: "GET",
      path: "/",
      open: true,
      // The base URL is built from the origin of the call. The message about the reset depends
      // only on the presence of the "reset" parameter, not on its value. The buttons open and
      // close the form through its id, so the id and the popovertarget attributes must stay the
      // same.
      answer: ({ origin, query }) =>
        page(
          "Sandbox",
          html`<main class="wide">
  <h1>Sandbox</h1>
  <p>This stands in for the platform on this machine. The app signs in here and keeps its data here, and nothing leaves the machine. E-mail, fax and SMS end up in the <a href="/sandbox/mail">mailbox</a>.</p>
  ${query.has("reset") && html`<p class="message done" role="status">The sample data is back.</p>`}

  <h2>Settings for the app</h2>
  ${settings({ "Base URL": regionAddress(origin, "eu-1"), ...places(mainSubscription), "Client ID": clientOf(mainSubscription, false).consumerKey })}

  <h2>Access without a sign-in page</h2>
  <p class="soft">The migration tool, for one, copies to a second tenant, which is nearly empty.</p>
  ${settings({
    "Tenant ID": secondSubscription.tenantId,
    "Client ID": clientOf(secondSubscription, true).consumerKey,
    "Client secret": clientOf(secondSubscription, true).secret ?? "",
    "User name": "m.keller@nw.example",
    Password: samplePassword,
  })}

  <h2>Sample data</h2>
  <p class="soft">A reset deletes everything that was added or changed here.</p>
  <button class="danger" popovertarget="reset">Reset the sample data</button>
  <form id="reset" popover method="post" action="/sandbox/reset">
    <h1>Reset the sample data</h1>
    <p>Everything that was added or changed in the sandbox is deleted. This can't be undone.</p>
    <div class="row end">
      <button type="button" popovertarget="reset" popovertargetaction="hide" autofocus>Cancel</button>
      <button class="danger main">Reset</button>
    </div>
  </form>
</main>`,
        ),
    },
  ],
});

/**
 * Rows appear in the order in which the members were added to the object.
 */
function settings(values: Record<string, string>) {
  return html`<table>${Object.entries(values).map(
    ([name, value]) => html`<tr><th scope="row">${name}</th><td><code>${value}</code></td></tr>`,
  )}</table>`;
}

/**
 * The labels become the row headings in the table, and the caller spreads them between its own
 * entries.
 */
function places({ tenantId, applicationId }: Subscription): Record<string, string> {
  // An unknown application gives an empty organization ID here, whereas clientOf throws for it.
  const organizationId = applications.find(({ id }) => id === applicationId)?.organizationId ?? "";
  return { "Tenant ID": tenantId, "Organization ID": organizationId, "Application ID": applicationId };
}

/**
 * Picks the application's first client of the wanted kind. The comparison is strict, so a client
 * without the flag matches neither true nor false.
 */
function clientOf({ applicationId }: Subscription, confidential: boolean) {
  const clients = applications.find(({ id }) => id === applicationId)?.serviceClients ?? [];
  const client = clients.find((one) => one.confidential === confidential);
  // An unknown application ends here too, because its client list falls back to an empty one.
  if (!client) throw new Error(`${applicationId} has no such client`);
  return client;
}
