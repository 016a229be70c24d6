import { createHash, randomBytes } from "node:crypto";
import type { AuthorizationRequest } from "./authorization.ts";
import type { Session } from "./sessions.ts";

const LIFE_MS = 60_000;

/** A sign-in that waits for its client to fetch the tokens. */
export interface Pending {
  request: AuthorizationRequest;
  session: Session;
}

interface Code extends Pending {
  expires: number;
  used: boolean;
}

/** Authorization codes. Each works once, and only for a minute. */
export class Codes {
  readonly #codes = new Map<string, Code>();

  issue(pending: Pending): string {
    for (const [code, { expires }] of this.#codes) if (expires < Date.now()) this.#codes.delete(code);
    const code = randomBytes(32).toString("base64url");
    this.#codes.set(code, { ...pending, expires: Date.now() + LIFE_MS, used: false });
    return code;
  }

  /** What a code stands for, or "reused" with the session that its first use began. */
  redeem(
    text: string,
  ): { kind: "valid"; pending: Pending } | { kind: "reused"; sessionId: string } | undefined {
    const code = this.#codes.get(text);
    if (!code || code.expires < Date.now()) return undefined;
    if (code.used) return { kind: "reused", sessionId: code.session.id };
    code.used = true;
    return { kind: "valid", pending: code };
  }
}

export function isVerified(verifier: string, challenge: string): boolean {
  return /^[\w.~-]{43,128}$/.test(verifier) && hash(verifier) === challenge;
}

function hash(verifier: string): string {
  return createHash("sha256").update(verifier).digest("base64url");
}
