import { randomUUID } from "node:crypto";
import { type Collection, isExpired, type Store, type Tokens } from "#sandbox/kernel";

/** What a refresh token carries from one renewal to the next. */
export interface Session {
  id: string;
  realm: string;
  clientId: string;
  personId: string;
  scope: string;
}

/** The currently valid refresh token of a session. Without one the session has ended. */
interface CurrentToken {
  id: string;
  current?: string;
  expires: number;
}

/**
 * Refresh token rotation: each token works once, and reuse ends the session. A session without a record
 * predates a reset, and stays valid.
 */
export class Sessions {
  readonly #currentTokens: Collection<CurrentToken>;
  readonly #tokens: Tokens;
  readonly #lifeSeconds: number;

  constructor(store: Store, tokens: Tokens, lifeSeconds: number) {
    this.#currentTokens = store.collection("signin/sessions");
    this.#tokens = tokens;
    this.#lifeSeconds = lifeSeconds;
    for (const { id, expires } of [...this.#currentTokens.values()])
      if (expires < Date.now()) this.#currentTokens.delete(id);
  }

  /** A new refresh token, which takes the place of the one before. */
  issue(session: Session): string {
    const current = randomUUID();
    this.#mark(session.id, current);
    return this.#tokens.sign({ token_use: "refresh", jti: current, session }, this.#lifeSeconds);
  }

  /** The session of a refresh token, if that is the current one. */
  redeem(token: string): Session | undefined {
    const claims = this.#tokens.read(token);
    if (claims?.token_use !== "refresh" || isExpired(claims)) return undefined;
    const session = claims.session as Session;
    const mark = this.#currentTokens.get(session.id);
    if (!mark || mark.current === claims.jti) return session;
    this.end(session.id);
    return undefined;
  }

  /** The session that an access, id or refresh token belongs to, for signing out. */
  idOf(token: string): string | undefined {
    const claims = this.#tokens.read(token);
    const session = claims?.session as Session | undefined;
    return session?.id ?? (claims?.sid as string | undefined);
  }

  end(id: string): void {
    this.#mark(id);
  }

  #mark(id: string, current?: string): void {
    this.#currentTokens.put(id, { id, current, expires: Date.now() + this.#lifeSeconds * 1000 });
  }
}
