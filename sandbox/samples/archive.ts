import type { Family } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { Author } from "./author.ts";

const DISTINCT_FILES = 40;

/** A folder of as many old policies as asked for, to measure long lists with. */
export function archive(size: number): Family {
  return (store) => ({
    name: "archive",
    routes: [],
    seed() {
      const subscription = Subscriptions.in(store).of({ contractId: mainSubscription.id });
      const author = new Author(subscription, new Date(), size);
      const folder = author.folder("Archive", author.root, { at: author.time(3000), by: "c.vogel" });
      const renditions = Array.from({ length: DISTINCT_FILES }, (_, index) =>
        author.rendition(`Policy ${index}.pdf`, { size: 20_000 + index * 977, topic: "policy" }),
      );
      for (let index = 0; index < size; index++) {
        const number = String(index).padStart(6, "0");
        author.put(
          {
            category: "file",
            type: "nw_policy",
            name: `Policy ${number}.pdf`,
            parent_folder_id: folder.id,
            version_no: "1.0",
            renditions: [renditions[index % DISTINCT_FILES] as (typeof renditions)[0]],
          },
          {
            at: author.workTime(400 + (index % 2500)),
            by: index % 3 ? "c.vogel" : "l.steiner",
            properties: { policy_number: `A-${number}`, premium: author.number(9_000, 140_000) / 100 },
          },
        );
      }
    },
  });
}
