/*
 * Wraps a service factory so that seeding the service also writes sample data. The wrapped factory
 * builds the service as before and replaces only its seed method, which finds the writer by the
 * service's name. A name without a writer gets no samples.
 */
import type { ServiceFactory, Store } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { writeAutomations } from "./automations.ts";
import { writeCapture } from "./capture.ts";
import { writeCases } from "./cases.ts";
import { writeCommunications } from "./communications.ts";
import { writeContent } from "./content.ts";
import { writeDecisions } from "./decisions.ts";
import { writeForms } from "./forms.ts";
import { writeProcesses } from "./processes.ts";
import { writePublications } from "./publications.ts";
import { writeRetention } from "./retention.ts";
import { writeLetters } from "./risk.ts";
import { writeSignatures } from "./signatures.ts";
import { writeWorkspaces } from "./workspaces.ts";

/** What writes a service's sample data, by the service's name. */
const writers: Record<string, (store: Store, address: string) => void> = {
  capture: writeCapture,
  // The content writer works on a subscription instead of a store, so it is looked up here.
  cms: (store) => writeContent(Subscriptions.in(store).of({ contractId: mainSubscription.id })),
  communications: writeCommunications,
  decision: writeDecisions,
  forms: writeForms,
  publications: writePublications,
  retention: writeRetention,
  risk: writeLetters,
  signature: writeSignatures,
  workflow(store) {
    writeProcesses(store);
    writeCases(store);
    writeAutomations(store);
  },
  workspaces: writeWorkspaces,
};

/** The same service, seeded with its sample data where it has some. */
export function withSamples(factory: ServiceFactory): ServiceFactory {
  return (store, tokens, address) => {
    const service = factory(store, tokens, address);
    // The spread copies own properties only; methods that a service inherits from a class would be
    // lost.
    return {
      ...service,
      async seed() {
        // The service's own seed finishes first, so the samples are written on top of it. The
        // writers are synchronous and need no await.
        await service.seed?.();
        writers[service.name]?.(store, address);
      },
    };
  };
}
