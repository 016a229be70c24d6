import { type JsonRecord, readCount, readList, readRecord, readText } from "#base/json";
import { appContext, type Category, type User, updateAppContext } from "#shell/context";
import { type ApiFailure, expectJson, readAdminPages, readPages, request, serviceRequest } from "#shell/net";
import { useStart } from "./start-store.ts";

const uploadLink = "urn:quennel:linkrel:upload";

const readEmbedded = (body: JsonRecord, name: string): unknown => readRecord(body._embedded)[name];

/**
 * The first call after the sign-in. It corrects the address of the content storage, and goes on to the tenant's
 * categories and settings. Can be called again after a failure.
 */
export async function checkCmsService(): Promise<void> {
  useStart.setState({ serviceProblem: null, tokenRefused: false });
  const answer = await request(
    serviceRequest("get", "/cms/service", { ignoreError: true }),
    expectJson(({ _links }) => readText(readRecord(readRecord(_links)[uploadLink]).href), 200),
  );
  if (!answer.ok) return stopAt("/cms/service", answer);
  console.log("Service is up, initializing...");
  takeStorageAddress(answer.data);
  await loadCategories();
}

const stopAt = (path: string, { reason, status }: ApiFailure): void =>
  useStart.setState({ serviceProblem: `${path}: ${reason}`, tokenRefused: status === 401 });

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
  const answer = await request(
    serviceRequest("get", "/cms/categories?page=1&items-per-page=100", { ignoreError: true }),
    expectJson((body) => readList(readEmbedded(body, "collection")).map(readCategory), 200),
  );
  if (!answer.ok) return stopAt("/cms/categories", answer);
  if (answer.data.length === 0) console.warn("Could not get the categories!");
  updateAppContext({ cmsCategories: answer.data });
  await loadTenantSettings();
}

async function loadTenantSettings(): Promise<void> {
  const answer = await request(
    serviceRequest("get", `/cms/tenants/${appContext().tenantId}`),
    expectJson(readRecord),
  );
  const settings = answer.ok ? answer.data : {};
  updateAppContext({
    searchVersion: settings.searchVersion === "1" ? 1 : 2,
    auditVersion: settings.auditVersion === "1" ? 1 : 2,
  });
  useStart.setState({ initialised: true });
}

function readCategory(row: unknown): Category {
  const { name, base_type_system_name } = readRecord(row);
  return { name: readText(name), base_type_system_name: readText(base_type_system_name) };
}

/** Many people may not list the users, and work without the suggestions. */
const quiet = { quiet: true };

const expectUsers = expectJson((body) => readList(readEmbedded(body, "users")) as User[], 200);

export async function loadCmsUsers(): Promise<void> {
  const path = "/cms/subscription-users?include-tenant-user=true&include-total=true";
  const answer = await readPages((page) =>
    request(
      serviceRequest("get", `${path}&page=${page + 1}&items-per-page=1000`),
      expectJson((body) => {
        const rows = readList(readEmbedded(body, "collection")) as User[];
        return { rows, total: readCount(body.total) };
      }, 200),
      quiet,
    ),
  );
  if (!answer.ok) return;
  updateAppContext({ cmsUsers: answer.data });
  console.log("Did set the CMS Users...");
}

export async function loadTenantUsers(): Promise<void> {
  const { admin, tenantAdmin, organizationId, tenantId } = appContext();
  if (!admin || !tenantAdmin) return;
  const path = `/admin/api/v1/organizations/${organizationId}/tenants/${tenantId}/users`;
  const answer = await readAdminPages((paging) =>
    request(serviceRequest("get", `${path}?${paging}`), expectUsers, quiet),
  );
  if (!answer.ok) return;
  updateAppContext({ tenantUsers: answer.data });
  console.log("Did set the Tenant Users...");
}
