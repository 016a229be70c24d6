/*
 * Puts two letters into a folder of their own in the main subscription's library. The table maps a
 * file name to the paragraphs of its text, and one loop turns each entry into a file.
 */
import type { Store } from "#sandbox/kernel";
import { Subscriptions } from "#sandbox/services/cms";
import { mainSubscription } from "#sandbox/tenant";
import { ContentWriter } from "./content-writer.ts";

/** The card and account numbers are test numbers with valid check digits. */
const letters = {
  "Letter from Nina Albers.pdf": [
    "Dear Ms. Keller,",
    "After the accident I spent two days in hospital. The diagnosis was whiplash, and I still need physiotherapy. I have had no income since, and my loan is due.",
    "Please refund the excess to my card 4111 1111 1111 1111, and pay the rest to the account DE89 3704 0044 0532 0130 00.",
    "You asked for my details: I was born on 14.03.1981. You reach me at nina.albers@mail.example or +49 40 5550 1420.",
    "The photos of the car are at https://photos.example/albers/accident.",
    "Yours sincerely, Nina Albers",
  ],
  "Letter of thanks.pdf": [
    "Dear claims team,",
    "The car is back from the workshop and looks like new. Thank you for the quick help.",
  ],
};

/** Puts a letter with personal data into the library, and one without. */
export function writeLetters(store: Store): void {
  const subscription = Subscriptions.in(store).of({ contractId: mainSubscription.id });
  // The last argument differs from the 2001 in publications.ts, whose writer works on the same
  // subscription.
  const writer = new ContentWriter(subscription, new Date(), 2301);
  const folder = writer.folder("Letters", writer.root, {
    at: writer.time(60),
    description: "Letters to try the risk analysis and text mining on",
  });
  // The entries come in the order in which they are written above, since their keys are not
  // numeric. Size, author and the argument for the time are the same for both letters.
  for (const [name, paragraphs] of Object.entries(letters)) {
    writer.file(name, folder.id, { size: 32 * 1024, paragraphs, at: writer.workTime(5), by: "m.keller" });
  }
}
