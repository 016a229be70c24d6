/*
 * Answers GET requests with lists of organizations, applications and tenants. Each route picks the
 * entries that belong to the caller or to one of the caller's organizations, and hands them to
 * answerList, which cuts out the requested page and shapes it. Routes below one organization go
 * through ownOrganization first, so its lists are for its own people only.
 */
import { type Call, HttpError, type Route } from "#sandbox/kernel";
import { applications, type Organization, organizations, type ServiceClient, tenants } from "#sandbox/tenant";
import { page } from "./paging.ts";

const ROOT = "/admin/api/v1/organizations";

/** The organizations, tenants and applications that a user can choose from before signing in to a tenant. */
export const organizationRoutes: Route[] = [
  {
    method: "GET",
    path: ROOT,
    unsubscribed: true,
    answer(call) {
      const own = organizations.filter(({ people }) => people.includes(call.caller.userId));
      return answerList(call, "organizations", own, ({ id, companyName, region, serviceClients }) => ({
        id,
        companyName,
        stackUrl: regionAddress(call.origin, region),
        serviceClients: serviceClients.map(showClient),
      }));
    },
  },
  {
    method: "GET",
    path: `${ROOT}/:organization/apps`,
    unsubscribed: true,
    answer(call) {
      const { id } = ownOrganization(call);
      const own = applications.filter(({ organizationId }) => organizationId === id);
      return answerList(call, "apps", own, (application) => ({
        id: application.id,
        name: application.name,
        serviceClients: application.serviceClients.map(showClient),
      }));
    },
  },
  {
    method: "GET",
    path: `${ROOT}/:organization/tenants`,
    unsubscribed: true,
    answer(call) {
      const { id } = ownOrganization(call);
      const own = tenants.filter(({ organizationId }) => organizationId === id);
      return answerList(call, "tenants", own, (tenant) => ({
        id: tenant.id,
        displayName: tenant.displayName,
      }));
    },
  },
];

/** Base URL of a region. The sandbox answers for all of them. */
export function regionAddress(origin: string, region: string): string {
  return `http://${region}.api.localhost:${new URL(origin).port}`;
}

function answerList<T>(call: Call, key: string, list: T[], show: (one: T) => object) {
  // The page is cut out before the mapping, so show runs only for entries that are sent.
  return { status: 200, body: { _embedded: { [key]: page(call, list).map(show) } } };
}

function ownOrganization({ params, caller }: Call): Organization {
  const found = organizations.find(({ id }) => id === params.organization);
  // An organization that the caller doesn't belong to gives the same 404 as one that doesn't
  // exist.
  if (found?.people.includes(caller.userId)) return found;
  throw new HttpError(404, `There is no organization ${params.organization}`, { errorCode: "NOT_FOUND" });
}

/** A client without its secret. */
function showClient({ consumerKey, confidential }: ServiceClient) {
  return { consumerKey, confidential };
}
