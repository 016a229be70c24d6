/** Gives a new token in place of one that the platform has refused; "" if there is none. */
type TokenRenewal = (refusedToken: string) => Promise<string>;

let renew: TokenRenewal = async () => "";

/** The sign-in says how to renew the app's own token. */
export function renewTokensWith(renewal: TokenRenewal): void {
  renew = renewal;
}

export const renewToken: TokenRenewal = (refusedToken) => renew(refusedToken);
