/** A signature image on a page. Sizes are in points, from the top left corner; pages count from 1. */
export interface SignaturePlacement {
  /** In base64. */
  image: string;
  page: number;
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface Signer {
  /** Lower numbers sign first. */
  order: number;
  isGroup: boolean;
  email: string;
  full_name: string;
  password: string;
  phone: string;
  group_name: string;
  /** The chosen group. It tells groups of one name apart, and the service doesn't know it. */
  groupKey: string;
  /** E-mail addresses; null while they are read. Any one member signs for the group. */
  members: readonly string[] | null;
  signatures: readonly SignaturePlacement[];
  auto_approval: boolean;
  auto_sign: boolean;
}

const notAutomatic = { signatures: [], auto_approval: false, auto_sign: false };

export const newSigner = (order = 0): Signer => ({
  order,
  isGroup: false,
  email: "",
  full_name: "",
  password: "",
  phone: "",
  group_name: "",
  groupKey: "",
  members: [],
  ...notAutomatic,
});

export const isSameAddress = (one: string, other: string): boolean =>
  one.trim().toLowerCase() === other.trim().toLowerCase();

/** Mail programs copy an address as `"Okafor, Ada" <ada@x.de>`. */
const namedAddress = /^\s*"?([^"<>]*?)"?\s*<([^<>\s]+@[^<>\s]+)>\s*$/;

/** Applies a change. Only the developer's own signature can be applied automatically. */
export function updateSigner(signer: Signer, change: Partial<Signer>, ownEmail: string): Signer {
  if (change.isGroup !== undefined) return { ...newSigner(signer.order), isGroup: change.isGroup };
  if (change.email === undefined) return { ...signer, ...change };
  // Chats and web pages copy invisible signs along with an address.
  const typed = change.email.replace(/\p{Cf}/gu, "");
  const [, name = "", email = typed] = namedAddress.exec(typed) ?? [];
  return {
    ...signer,
    ...change,
    email,
    full_name: name || signer.full_name,
    ...(!isSameAddress(email, ownEmail) && notAutomatic),
  };
}

/** One address. The service invites whatever it is given, so a comma typed for a dot would go unnoticed. */
const address = /^[^\s@,;<>]+@[^\s@,;<>]+$/;

/** What keeps a list of signers from being sent. */
export function checkSigners(signers: readonly Signer[]): string | undefined {
  if (signers.length === 0) return "Add a signer.";
  return signers
    .map(({ isGroup, email, group_name, groupKey, members }, index) => {
      if (!isGroup) {
        if (address.test(email.trim())) return "";
        return `${email.trim() ? "Check" : "Enter"} the e-mail address of signer ${index + 1}.`;
      }
      if (groupKey === "") return `Choose the group of signer ${index + 1}.`;
      if (!members) return `The members of the group ${group_name} are still being read. Try again.`;
      return members.length > 0 ? "" : `The group ${group_name} has no members with an e-mail address.`;
    })
    .find((problem) => problem !== "");
}

/** A signer as the service takes it, without the members that are empty or off. */
export function toServiceSigner({
  isGroup: _,
  groupKey: __,
  order,
  email,
  signatures,
  ...signer
}: Signer): object {
  const members = Object.entries({
    ...signer,
    email: email.trim(),
    signatures: signer.auto_sign ? signatures : [],
  });
  return {
    order,
    ...Object.fromEntries(members.filter(([, value]) => (Array.isArray(value) ? value.length > 0 : value))),
  };
}
