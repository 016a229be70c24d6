import { type ClientStorage, holdClientRenewal, readStoredSignIn } from "./client-storage.ts";

/*
 * The platform takes a refresh token that comes twice as stolen, and ends the session. Windows share theirs, and the sign-in
 * client learns too late that another window is renewing it. So the client's own renewal is held, and whoever has the lock
 * renews.
 */
const lock = "lumetry-session-renewal";

/** Milliseconds until what one window has stored has reached the others. */
const settling = 500;

const settled = () => new Promise((resolve) => setTimeout(resolve, settling));

/** The token of a session that the platform has refused to renew. Asking again would only be refused again. */
let refusedToken: string | null = null;

/**
 * Renews the session if it has to be, unless another window does.
 * @param refresh rejects with the `status` of a refusal
 */
export async function renewSession(
  storage: ClientStorage,
  refresh: () => unknown,
  onExpired: () => void,
): Promise<void> {
  holdClientRenewal(storage);
  await navigator.locks.request(lock, { ifAvailable: true }, async (isGranted) => {
    const { session, token } = readStoredSignIn(storage);
    if (!isGranted || session === "valid" || session === "none") return;
    if (session === "ended" || token === refusedToken) return onExpired();
    try {
      await refresh();
    } catch (error) {
      const isRefused = (error as { status?: number }).status === 400;
      if (isRefused && readStoredSignIn(storage).token === token) {
        refusedToken = token;
        onExpired();
      } else console.log("The session couldn't be renewed yet", error);
    }
    await settled();
  });
  holdClientRenewal(storage);
}

/**
 * For a page that loads with a stale session, which the client renews at once. Waits until no other window is renewing it,
 * and answers whether it is still stale. Then the others wait until `endFirstRenewal`.
 */
export const startFirstRenewal = (storage: ClientStorage): Promise<boolean> =>
  new Promise((resolve) => {
    void navigator.locks.request(lock, () => {
      const isStale = readStoredSignIn(storage).session === "stale";
      resolve(isStale);
      return isStale ? renewed.then(settled) : undefined;
    });
  });

let endRenewal = () => {};
const renewed = new Promise<void>((resolve) => {
  endRenewal = resolve;
});

export const endFirstRenewal = (): void => endRenewal();
