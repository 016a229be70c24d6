import { digitsOrText } from "#base/number";
import type { Attribute } from "./attribute.ts";

interface Person {
  id: string;
  email: string;
}

/**
 * Converts typed text to a field value: a number's digits, or the JSON of the user with that address. Invalid text is
 * kept.
 */
export function readTyped({ dataType }: Attribute, typed: string, people: readonly Person[] = []): string {
  if (dataType.control === "number") return digitsOrText(typed);
  if (!dataType.isJson) return typed;
  const address = typed.trim().toLowerCase();
  const person = people.find(({ email }) => email.toLowerCase() === address);
  return person ? JSON.stringify({ id: person.id, email: person.email }) : typed.trim();
}
