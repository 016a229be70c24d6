import { appContext, type Category, type User, updateAppContext } from "#shell/context";
import { type ApiResult, failureReason, request, serviceRequest } from "#shell/net";
import { useStart } from "./start-store.ts";

const uploadLink = "urn:quennel:linkrel:upload";

const succeeded = ({ status, message }: ApiResult) => message === undefined && status === 200;

/**
 * The first call after the sign-in. It corrects the address of the content storage, and goes on to the tenant's
 * categories and settings. Can be called again after a failure.
 */
export async function checkCmsService(): Promise<void> {
  useStart.setState({ serviceProblem: null });
  const answer: ApiResult<{ _links?: Record<string, { href?: string }> }> = await request(
    serviceRequest("get", "/cms/service"),
    { quiet: true },
  );
  if (!succeeded(answer)) return stop(answer);
  console.log("Service is up, initializing...");
  takeStorageAddress(answer.data?._links?.[uploadLink]?.href ?? "");
  await loadCategories();
}

function takeStorageAddress(upload: string): void {
  const [address = ""] = /^[^/]*\/\/[^/]+/.exec(upload) ?? [];
  if (!address) return;
  const { cssUrl } = appContext();
  if (address !== cssUrl) {
    console.warn(
      `CSS URL is different. Calculated CSS: ${cssUrl}, CMS upload value: ${address}. Setting the new CSS URL`,
    );
  }
  updateAppContext({ cssUrl: address, cssVersion: upload.includes("/v2/") ? "v2" : "v3" });
}

async function loadCategories(): Promise<void> {
  const answer: ApiResult<{ _embedded?: { collection?: Partial<Category>[] } }> = await request(
    serviceRequest("get", "/cms/categories?page=1&items-per-page=100"),
    { quiet: true },
  );
  if (!succeeded(answer)) return stop(answer);
  const categories = answer.data?._embedded?.collection;
  if (!categories) console.warn("Could not get the categories!");
  updateAppContext({
    cmsCategories: (categories ?? []).map(({ name = "", base_type_system_name = "" }) => ({
      name,
      base_type_system_name,
    })),
  });
  await loadTenantSettings();
}

async function loadTenantSettings(): Promise<void> {
  const answer: ApiResult<{ searchVersion?: unknown; auditVersion?: unknown } | null> = await request(
    serviceRequest("get", `/cms/tenants/${appContext().tenantId}`),
  );
  updateAppContext({
    searchVersion: answer.data?.searchVersion === "1" ? 1 : 2,
    auditVersion: answer.data?.auditVersion === "1" ? 1 : 2,
  });
  useStart.setState({ initialised: true });
}

const stop = (answer: ApiResult) =>
  useStart.setState({ serviceProblem: failureReason(answer).replaceAll("|", " ") });

export async function loadCmsUsers(): Promise<void> {
  const answer: ApiResult<{ _embedded?: { collection?: User[] } }> = await request(
    serviceRequest(
      "get",
      "/cms/subscription-users?include-tenant-user=true&include-total=true&page=1&items-per-page=1000",
    ),
  );
  if (!succeeded(answer)) return;
  updateAppContext({ cmsUsers: answer.data?._embedded?.collection ?? [] });
  console.log("Did set the CMS Users...");
}

export async function loadTenantUsers(): Promise<void> {
  const { admin, tenantAdmin, organizationId, tenantId } = appContext();
  if (!admin || !tenantAdmin) return;
  const path = `/admin/api/v1/organizations/${organizationId}/tenants/${tenantId}/users?page=1&items-per-page=100`;
  const answer: ApiResult<{ _embedded?: { users?: User[] } }> = await request(serviceRequest("get", path));
  if (!succeeded(answer)) return;
  updateAppContext({ tenantUsers: answer.data?._embedded?.users ?? [] });
  console.log("Did set the Tenant Users...");
}
