/*
 * Turns the untyped signer entries of a request into checked Signer records, and throws an error
 * for malformed input at the first bad field. Addresses come from the entry itself or from a
 * group, and each passes the same check before it is stored. Passwords are kept only as salted
 * scrypt hashes, which the password check recomputes with the stored salt. A signer who answers in
 * advance leaves here with the answer already filled in.
 */
import { randomBytes, scryptSync, timingSafeEqual } from "node:crypto";
import {
  asFields,
  type Caller,
  type Fields,
  isLoopbackAddress,
  malformed,
  optionalList,
  optionalText,
  readBase64,
  requireText,
} from "#sandbox/kernel";
import type { Directory } from "#sandbox/services/admin";
import type { Placement, Signer } from "./documents.ts";

/** Reads a signer of a new request. Only the sender's own answer can be given in advance. */
export function readSigner(entry: unknown, sender: Caller, directory: Directory): Signer {
  const fields = asFields(entry, "A signer");
  const text = (name: string) => optionalText(fields, name) || undefined;
  const order = fields.order ?? 0;
  if (!Number.isInteger(order)) throw malformed("order must be a whole number");
  const groupName = text("group_name");
  // A group name takes precedence over an email in the same entry. Without either, the list holds
  // one undefined, which readAddress refuses.
  const addresses = (groupName ? membersOf(fields, groupName, sender, directory) : [text("email")]).map(
    readAddress,
  );
  const password = text("password");
  // With both flags set, notify_only wins over approve_only; with neither, the signer signs.
  const signer: Signer = {
    order: Number(order),
    role: fields.notify_only ? "notify" : fields.approve_only ? "approve" : "sign",
    addresses,
    fullName: text("full_name") ?? "",
    groupName,
    phone: text("phone"),
    passwordHash: password && hashOf(password, randomBytes(16).toString("hex")),
    redirectUrl: text("redirect_url") && readRedirect(text("redirect_url")),
  };
  if (!fields.auto_sign && !fields.auto_approval) return signer;
  if (groupName || addresses[0] !== sender.email)
    throw malformed("Only the sender can sign or approve automatically");
  // The automatic answer overrides the role chosen above, and auto_sign wins over auto_approval.
  // Only a signature has placements.
  return {
    ...signer,
    role: fields.auto_sign ? "sign" : "approve",
    placements: fields.auto_sign ? optionalList(fields, "signatures").map(readPlacement) : [],
    answer: {
      email: sender.email,
      name: signer.fullName || sender.email,
      time: new Date().toISOString(),
      declined: false,
    },
  };
}

export function readAddress(address: unknown): string {
  if (typeof address === "string" && /^[^\s@]+@[^\s@]+$/.test(address)) return address.toLowerCase();
  throw malformed(`"${address ?? ""}" is no e-mail address`);
}

export function readRedirect(address = ""): string {
  if (isLoopbackAddress(address)) return new URL(address).href;
  throw malformed(`The sandbox redirects only to this machine, not to "${address}"`);
}

export function hasPassword({ passwordHash }: Signer, password: string): boolean {
  if (!passwordHash) return true;
  const [salt = ""] = passwordHash.split(":");
  // timingSafeEqual throws on buffers of different lengths. Hashing with the stored salt keeps
  // them equal: the same salt, a colon and 64 hex digits for 32 bytes.
  return timingSafeEqual(Buffer.from(passwordHash), Buffer.from(hashOf(password, salt)));
}

const hashOf = (password: string, salt: string): string =>
  `${salt}:${scryptSync(password, salt, 32).toString("hex")}`;

/** The listed members, else the users of the sender's group with that name. */
function membersOf(
  fields: Fields,
  name: string,
  { tenantId, contractId }: Caller,
  directory: Directory,
): unknown[] {
  const listed = optionalList(fields, "members");
  if (listed.length) return listed;
  // Groups found with the subscription come before those found by the tenant alone, so they win if
  // both have the name. Only the part before an @ is compared: "sales@c1" looks for "sales".
  const group = [{ tenantId, subscriptionId: contractId }, { tenantId }]
    .flatMap((scope) => directory.memberships("group", scope))
    .find((candidate) => candidate.name === name.split("@")[0]);
  const users = directory
    .people({ tenantId })
    .filter((person) => group?.members.some(({ type, id }) => type === "user" && id === person.id));
  if (!users.length) throw malformed(`There is no group ${name} with users`);
  return users.map(({ email }) => email);
}

function readPlacement(entry: unknown): Placement {
  const fields = asFields(entry, "A signature");
  const number = (name: string, least: number) => {
    const value = fields[name];
    // NaN fails this comparison too, and the least value itself is allowed: page 1 passes, page 0
    // doesn't.
    if (typeof value === "number" && value >= least) return value;
    throw malformed(`The ${name} of a signature must be a number from ${least}`);
  };
  requireText(fields, "image");
  return {
    image: readBase64(fields, "image").toString("base64"),
    page: number("page", 1),
    x: number("x", 0),
    y: number("y", 0),
    width: number("width", 1),
    height: number("height", 1),
  };
}
