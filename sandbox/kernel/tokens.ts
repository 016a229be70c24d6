import { createHmac, timingSafeEqual } from "node:crypto";

export type Claims = Record<string, unknown>;

/** Signs and reads the sandbox's JSON Web Tokens (HS256). */
export class Tokens {
  readonly #key: Buffer;

  constructor(key: Buffer) {
    this.#key = key;
  }

  sign(claims: Claims, lifeSeconds: number): string {
    const issued = Math.floor(Date.now() / 1000);
    const content = `${part({ alg: "HS256", typ: "JWT" })}.${part({ ...claims, iat: issued, exp: issued + lifeSeconds })}`;
    return `${content}.${this.#signature(content).toString("base64url")}`;
  }

  /** The claims of a token that was signed here, also of an expired one; undefined for any other text. */
  read(token: string): Claims | undefined {
    const end = token.lastIndexOf(".");
    const content = token.slice(0, end);
    const given = Buffer.from(token.slice(end + 1), "base64url");
    const expected = this.#signature(content);
    if (given.length !== expected.length || !timingSafeEqual(given, expected)) return undefined;
    return JSON.parse(Buffer.from(content.slice(content.indexOf(".") + 1), "base64url").toString());
  }

  #signature(content: string): Buffer {
    return createHmac("sha256", this.#key).update(content).digest();
  }
}

export function isExpired(claims: Claims): boolean {
  return !(Number(claims.exp) * 1000 > Date.now());
}

function part(value: object): string {
  return Buffer.from(JSON.stringify(value)).toString("base64url");
}
