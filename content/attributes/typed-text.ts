import type { Attribute } from "./attribute.ts";
import { readDigits } from "./number-text.ts";

interface Person {
  id: string;
  email: string;
}

/**
 * A typed text in the form in which fields hold it: the digits of a number, the JSON of the person with that address.
 * What means neither stays as it is, to be put right.
 */
export function readTyped({ dataType }: Attribute, typed: string, people: readonly Person[] = []): string {
  if (dataType.control === "number") {
    return readDigits(typed, { isWhole: !dataType.hasDecimal }) ?? typed.trim();
  }
  if (!dataType.isJson) return typed;
  const address = typed.trim().toLowerCase();
  const person = people.find(({ email }) => email.toLowerCase() === address);
  return person ? JSON.stringify({ id: person.id, email: person.email }) : typed.trim();
}
