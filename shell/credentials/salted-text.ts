import { cbc } from "@noble/ciphers/aes.js";
import { concatBytes, randomBytes, utf8ToBytes } from "@noble/ciphers/utils.js";
import { md5 } from "@noble/hashes/legacy.js";

const magic = utf8ToBytes("Salted__");

/**
 * The cipher of `openssl enc -aes-256-cbc -md md5 -a`. Stored configurations hold it, and the desktop tools of
 * other teams read them, so the old key derivation stays.
 */
function cipher(passPhrase: string, salt: Uint8Array) {
  const secret = concatBytes(utf8ToBytes(passPhrase), salt);
  const blocks = [md5(secret)];
  while (blocks.length < 3) blocks.push(md5(concatBytes(blocks.at(-1) as Uint8Array, secret)));
  const derived = concatBytes(...blocks);
  return cbc(derived.subarray(0, 32), derived.subarray(32, 48));
}

export function encryptText(text: string, passPhrase: string): string {
  const salt = randomBytes(8);
  const content = cipher(passPhrase, salt).encrypt(utf8ToBytes(text));
  return btoa(Array.from(concatBytes(magic, salt, content), (byte) => String.fromCharCode(byte)).join(""));
}

/** Throws when the text has another form or was encrypted with another pass phrase. */
export function decryptText(text: string, passPhrase: string): string {
  const bytes = Uint8Array.from(atob(text.replace(/\s/g, "")), (character) => character.charCodeAt(0));
  if (!magic.every((byte, position) => bytes[position] === byte)) throw new Error("The text has no salt.");
  const content = cipher(passPhrase, bytes.subarray(8, 16)).decrypt(bytes.subarray(16));
  return new TextDecoder("utf-8", { fatal: true }).decode(content);
}
