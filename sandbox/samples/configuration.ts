import { integrityOf, type ServiceFactory } from "#sandbox/kernel";
import { type Subscription, Subscriptions } from "#sandbox/services/cms";
import { designDomain } from "#sandbox/services/communications";
import { viewerLoader } from "#sandbox/services/publications";
import { engineScript } from "#sandbox/services/reporting";
import { signatureScript } from "#sandbox/services/signature";
import { mainSubscription, secondSubscription } from "#sandbox/tenant";
import complete from "./app-config.json" with { type: "json" };
import { privacyCheckButton } from "./automations.ts";
import { ContentWriter } from "./content-writer.ts";

/** The keys that depend on the sandbox, by the entry of the configuration that holds them. */
const currentKeys = (): Record<string, Record<string, unknown>> => ({
  communications: { domain: designDomain },
  bir: { bir_script_integrity: [integrityOf(engineScript)] },
  signature: { signature_script_integrity: [integrityOf(signatureScript)] },
  view: { viewer_script_integrity: [integrityOf(viewerLoader)] },
});

const OBJECT_ID = "c0f16000-0000-4000-a000-000000000001";

const places = [
  { contractId: mainSubscription.id, contentId: "c0f16000-0000-4000-a000-000000000002" },
  // Here, people look at what the migration tool has copied.
  { contractId: secondSubscription.id, contentId: "c0f16000-0000-4000-a000-000000000003" },
];

/**
 * The subscriptions' configuration files, with which the app finds the document services and trusts their scripts.
 * Their first versions follow the sandbox at every start. Versions that a developer has stored stay as they are.
 */
export const configuration: ServiceFactory = (store) => {
  const subscriptions = Subscriptions.in(store);
  return {
    name: "configuration",
    routes: [],
    seed() {
      for (const place of places) seedFile(subscriptions.of(place));
    },
    start() {
      for (const place of places) writeDocument(subscriptions.of(place), place.contentId);
    },
  };
};

function seedFile(subscription: Subscription): void {
  const { library } = subscription;
  const name = "lib_app_config_file";
  if (library.children(library.rootId).some((object) => object.name === name)) return;
  const writer = new ContentWriter(subscription, new Date());
  writer.put(
    {
      id: OBJECT_ID,
      category: "file",
      type: "cms_file",
      name,
      parent_folder_id: library.rootId,
      version_no: "1.0",
      version_label: ["first"],
    },
    { at: writer.time(90), description: "Config file for KZR Lumetry settings" },
  );
}

function writeDocument(subscription: Subscription, contentId: string): void {
  const { library } = subscription;
  const object = library.find(OBJECT_ID);
  if (!object) return;
  const current = currentKeys();
  if (library.find(privacyCheckButton.automationId))
    current.library = { ...current.library, custom_actions: [privacyCheckButton] };
  const entries = Object.entries(complete).map(([key, entry]) => [key, { ...entry, ...current[key] }]);
  const writer = new ContentWriter(subscription, new Date());
  writer.change(object, {
    renditions: [writer.jsonRendition("app.config.json", Object.fromEntries(entries), contentId)],
  });
}
