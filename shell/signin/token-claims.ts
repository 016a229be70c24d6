import { jwtDecode } from "jwt-decode";

/** What the app reads in access and ID tokens. Nothing checks their signature: they come from the token endpoint itself. */
export interface TokenClaims {
  sub?: string;
  uid?: string;
  name?: string;
  email?: string;
  tenant_id?: string;
  /** The subscription. */
  contract_id?: string;
  /** Groups and roles as name@id of what they belong to. */
  grp?: unknown;
  role?: unknown;
}

/** The claims of a token; none when it can't be decoded. */
export function readTokenClaims(token: string): TokenClaims {
  try {
    return jwtDecode<TokenClaims>(token);
  } catch {
    return {};
  }
}
