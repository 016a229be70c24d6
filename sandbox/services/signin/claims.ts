import type { Claims } from "#sandbox/kernel";
import type { Directory, Membership } from "#sandbox/services/admin";
import type { Person } from "#sandbox/tenant";
import type { Client } from "./realm.ts";

/** What tokens say of a person. Changed groups and roles show with the next sign-in or renewal. */
export interface Identity {
  access: Claims;
  id: Claims;
}

export function identify(person: Person, client: Client, scope: string, directory: Directory): Identity {
  const { id, email, firstName, lastName } = person;
  const both = { sub: id, email, name: `${firstName} ${lastName}` };
  const { subscription } = client;
  if (!subscription) return { access: both, id: both };

  const memberships = directory.membershipsOf(subscription.tenantId, id);
  const role = memberships.filter((one) => isRoleIn(one, subscription.id)).map(withSource);
  const grp = memberships.filter((one) => isGroupIn(one, scope)).map(withSource);
  const tenancy = { tenant_id: subscription.tenantId, contract_id: subscription.id };
  return {
    access: { ...both, ...tenancy, role },
    // Everyone's own group comes from the platform, not from a tenant, so it has no source.
    id: { ...both, grp: [...grp, "everyone"], role },
  };
}

/** A client that acts for itself may do in its subscription what an administrator may. */
export function identifyService({ consumerKey, subscription }: Client): Claims {
  if (!subscription) return { sub: consumerKey };
  const { id, tenantId } = subscription;
  return { sub: consumerKey, tenant_id: tenantId, contract_id: id, role: [`application_admin@${id}`] };
}

function isRoleIn({ kind, subscriptionId }: Membership, contractId: string): boolean {
  return kind === "role" && (!subscriptionId || subscriptionId === contractId);
}

/** Groups of a partition count only when the sign-in asked for it. */
function isGroupIn({ kind, partitionId }: Membership, scope: string): boolean {
  return kind === "group" && (!partitionId || scope.split(" ").includes(`rgpartition:${partitionId}`));
}

function withSource({ name, tenantId, subscriptionId, partitionId }: Membership): string {
  return `${name}@${partitionId ?? subscriptionId ?? tenantId}`;
}
