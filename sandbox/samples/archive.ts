/*
 * Returns a factory for a service without routes, whose seeding fills one folder with the
 * requested number of policies. Forty renditions are made first and shared by all policies, so the
 * number of entries grows without a rendition for each.
 */
import type { ServiceFactory } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";

const DISTINCT_FILES = 40;

/** A folder of as many old policies as asked for, to measure long lists with. */
export function archive(size: number): ServiceFactory {
  // With a size of 0, seeding still makes the folder and the forty renditions, but no policies.
  return (store) => ({
    name: "archive",
    routes: [],
    seed() {
      const subscription = Subscriptions.in(store).of({ contractId: mainSubscription.id });
      const writer = new ContentWriter(subscription, new Date(), size);
      const folder = writer.folder("Archive", writer.root, { at: writer.time(3000), by: "c.vogel" });
      const renditions = Array.from({ length: DISTINCT_FILES }, (_, index) =>
        writer.rendition(`Policy ${index}.pdf`, { size: 20_000 + index * 977, topic: "policy" }),
      );
      for (let index = 0; index < size; index++) {
        // Six digits hold every index below a million, so sorting by name follows the numbers.
        const number = String(index).padStart(6, "0");
        // Index 42 gives "Policy 000042.pdf" with rendition 42 % 40 = 2, and 442 as the day count.
        writer.put(
          {
            category: "file",
            type: "nw_policy",
            name: `Policy ${number}.pdf`,
            parent_folder_id: folder.id,
            version_no: "1.0",
            renditions: [renditions[index % DISTINCT_FILES] as (typeof renditions)[0]],
          },
          {
            at: writer.workTime(400 + (index % 2500)),
            by: index % 3 ? "c.vogel" : "l.steiner",
            properties: { policy_number: `A-${number}`, premium: writer.number(9_000, 140_000) / 100 },
          },
        );
      }
    },
  });
}
