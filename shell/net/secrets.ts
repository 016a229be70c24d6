import { parseExactJson } from "#base/json";
import { useAppContext } from "#shell/context";

const names = "client[_-]?secret|(?:pull_)?password|(?:access|id|refresh)[_-]?token|api[_-]?key";

/** Secrets in a JSON text and in a form: what stands before the value, and the value as it is written. */
const inJson = new RegExp(`("(?:${names})"\\s*:\\s*)("(?:[^"\\\\]|\\\\.)+"|-?\\d[\\d.]*)`, "gi");
const inForm = new RegExp(`((?:^|&)(?:${names})=)([^&]+)`, "gi");

const isJson = (text: string) => /^\s*[[{]/.test(text);

/** Each secret of a body has a mask of its own, so that an edited copy can get the right ones back. */
const maskOf = (index: number) => `********${index === 0 ? "" : index + 1}`;

const tokenMask = "<token>";

/** A shorter text can't be told from ordinary words. */
const minTokenLength = 16;

/** The access tokens of this session. A workflow instance can still hold one that has been renewed. */
const sessionTokens = new Set<string>();

useAppContext.subscribe(({ token }) => {
  if (token.length >= minTokenLength) sessionTokens.add(token);
});

const withoutTokens = (text: string): string =>
  [...sessionTokens].reduce((rest, token) => rest.replaceAll(token, tokenMask), text);

/** The parts of a JSON text. A pattern for its strings would fail for one of many megabytes. */
function* jsonParts(text: string): Generator<{ part: string; index: number }> {
  const start = /["{}[\]:,]|[^\s{}[\]:,"]+/g;
  for (let found = start.exec(text); found; found = start.exec(text)) {
    if (found[0] === '"') start.lastIndex = endOfString(text, found.index);
    yield { part: text.slice(found.index, start.lastIndex), index: found.index };
  }
}

function endOfString(text: string, start: number): number {
  for (let end = text.indexOf('"', start + 1); end > 0; end = text.indexOf('"', end + 1)) {
    let escapes = 0;
    while (text[end - 1 - escapes] === "\\") escapes++;
    if (escapes % 2 === 0) return end + 1;
  }
  return text.length;
}

/** Where the values of encrypted workflow variables stand in a JSON text, in their order. */
function encryptedValues(text: string): [start: number, end: number][] {
  if (!/"encryption"\s*:\s*true/.test(text)) return [];
  const found: [number, number][] = [];
  const open: { start: number; name?: string; from: number; value?: [number, number]; isSecret?: true }[] =
    [];
  let [last, end] = ["", 0];
  for (const { part, index } of jsonParts(text)) {
    const top = open.at(-1);
    if (part === "{" || part === "[") open.push({ start: index, from: 0 });
    else if (part === ":" && top) Object.assign(top, { name: last, from: index + 1 });
    else if (top && /^[,}\]]$/.test(part)) {
      const member = text.slice(top.from, end).trim();
      if (top.name === '"value"' && !/^(null|"")$/.test(member)) top.value = [end - member.length, end];
      if (top.name === '"encryption"' && member === "true") top.isSecret = true;
      delete top.name;
      if (part !== ",") open.pop();
      if (part !== "," && top.isSecret && top.value) {
        // What is encrypted inside of it goes with it.
        while ((found.at(-1)?.[0] ?? -1) > top.start) found.pop();
        found.push(top.value);
      }
    }
    [last, end] = [part, index + part.length];
  }
  return found;
}

const encryptedMask = (index: number) => `"<encrypted${index === 0 ? "" : ` ${index + 1}`}>"`;

function withoutEncrypted(text: string): string {
  let [masked, at] = ["", 0];
  for (const [index, [start, end]] of encryptedValues(text).entries()) {
    masked += text.slice(at, start) + encryptedMask(index);
    at = end;
  }
  return masked + text.slice(at);
}

function withoutSecrets(text: string): string {
  let count = 0;
  if (isJson(text)) return text.replace(inJson, (_, before) => `${before}"${maskOf(count++)}"`);
  return text.replace(inForm, (_, before) => before + maskOf(count++));
}

/** A body as the API Drawer may show it. One without secrets is returned as it is, not copied. */
export const maskSecrets = (body: unknown): unknown =>
  maskWith(body, (text) => withoutTokens(withoutSecrets(withoutEncrypted(text))));

/**
 * What a workflow service tells of an instance, without the user's access tokens, under whatever name they stand, and
 * without the values of encrypted variables.
 */
export const maskTokens = <Value>(value: Value): Value =>
  maskWith(value, (text) => withoutTokens(withoutEncrypted(text))) as Value;

function maskWith(body: unknown, maskText: (text: string) => string): unknown {
  if (typeof body === "string") return maskText(body);
  if (typeof body !== "object" || body === null) return body;
  const text = JSON.stringify(body);
  const masked = maskText(text);
  return masked === text ? body : parseExactJson(masked);
}

/** A body that hands the token on, as to a process that acts in the user's name, with the one that has replaced it. */
export const renewTokenIn = (body: unknown, refused: string, renewed: string): unknown =>
  refused && renewed ? maskWith(body, (text) => text.replaceAll(refused, renewed)) : body;

/** An address with its password and the secrets of its query masked. */
export const maskAddress = (address: string): string =>
  address
    .replace(/^(\w+:\/\/[^/?:]*:)[^/?]*@/, `$1${maskOf(0)}@`)
    .replace(/\?(.*)/s, (_, query: string) => `?${query.replace(inForm, `$1${maskOf(0)}`)}`);

const secretHeader =
  /^(cookie|proxy-authorization)$|secret|password|(api|access|subscription)-?key|(^|[-_])token$/i;

/** Headers with keys, cookies and passwords masked. A bearer token in Authorization stays. */
export const maskHeaders = (headers: Record<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(headers).map(([name, value]) => {
      const isSecret = /^authorization$/i.test(name) ? !/^\s*bearer\s/i.test(value) : secretHeader.test(name);
      return [name, isSecret ? maskOf(0) : value.trim()];
    }),
  );

/** Puts the secrets of the text that was sent back where an edited copy of it still shows their masks. */
export function restoreSecrets(edited: string, sent: string): string {
  const pattern = isJson(sent) ? inJson : inForm;
  const secrets = new Map(
    [...withoutEncrypted(sent).matchAll(pattern)].map(([, , secret], index) => [
      isJson(sent) ? `"${maskOf(index)}"` : maskOf(index),
      secret,
    ]),
  );
  const restored = edited.replace(pattern, (found, before, value) => {
    const secret = secrets.get(value);
    return secret === undefined ? found : before + secret;
  });
  const complete = encryptedValues(sent).reduce(
    (text, [start, end], index) => text.replaceAll(encryptedMask(index), () => sent.slice(start, end)),
    restored,
  );
  const token = [...sessionTokens].findLast((known) => sent.includes(known));
  return token ? complete.replaceAll(tokenMask, () => token) : complete;
}
