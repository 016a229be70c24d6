import { people } from "#sandbox/tenant";

/** How the services name a person or a service account. */
export interface Principal {
  id: string;
  email: string;
  service_account: boolean;
}

const known = new Map<string, Principal>();
for (const { id, email } of people) {
  const principal = { id, email, service_account: false };
  known.set(id, principal).set(email, principal);
}

/** Finds a person by id or address. */
export function findPerson(identity: string): Principal | undefined {
  return known.get(identity);
}

/** An id that isn't a user's belongs to a service account. */
export function principal(id: string): Principal {
  return known.get(id) ?? { id, email: id, service_account: true };
}

/** The same as objects and definitions name who did something. */
export function actor(id: string): Omit<Principal, "id"> {
  const { email, service_account } = principal(id);
  return { email, service_account };
}
