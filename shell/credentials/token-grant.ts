import type { AppContext } from "#shell/context";
import type { ServiceCredentials } from "./service-credentials.ts";

type Tenant = Pick<AppContext, "baseUrl" | "tenantId">;

/** How a service's authorization server wants to be asked for a token. */
interface TokenGrant {
  url: string | undefined;
  grantType: "client_credentials" | "password";
  contentType: "application/json" | "application/x-www-form-urlencoded";
  scope?: string;
}

export const tokenEndpoint = ({ baseUrl, tenantId }: Tenant): string =>
  `${baseUrl}/tenants/${tenantId}/oauth2/token`;

export function tokenGrant(
  service: string,
  { authUrl, username }: ServiceCredentials,
  tenant: Tenant,
): TokenGrant {
  const form = { url: authUrl, contentType: "application/x-www-form-urlencoded" } as const;
  switch (service) {
    case "signature":
      return { ...form, grantType: "password" };
    case "bir":
      return { ...form, grantType: "password", scope: "openid" };
    case "communication":
      return { ...form, grantType: username ? "password" : "client_credentials" };
    default:
      return {
        url: service === "capture" ? tokenEndpoint(tenant) : authUrl,
        grantType: "client_credentials",
        contentType: "application/json",
      };
  }
}
