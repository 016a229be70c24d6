import { randomUUID } from "node:crypto";
import type { ServiceFactory, Store } from "#sandbox/kernel";

/** The sandbox sends no mail; it stores it here. */
export interface SentMail {
  id: string;
  time: string;
  to: string;
  from: string;
  cc: string;
  bcc: string;
  subject: string;
  text: string;
  html: string;
  headers: string;
  charset: string;
  /** E-mail, unless it says otherwise. `to` is then a phone number. */
  channel?: "fax" | "sms";
  attachments?: { name: string; type: string; size: number }[];
}

const blank = { from: "", cc: "", bcc: "", subject: "", text: "", html: "", headers: "", charset: "utf-8" };

const mailsIn = (store: Store) => store.collection<SentMail>("mailbox/mails");

export function sendMail(store: Store, mail: Partial<Omit<SentMail, "id" | "time">> & { to: string }): void {
  const id = randomUUID();
  mailsIn(store).put(id, { id, time: new Date().toISOString(), ...blank, ...mail });
}

/** Shows developers and tests what was sent. */
export const mailbox: ServiceFactory = (store) => ({
  name: "mailbox",
  routes: [
    {
      method: "GET",
      path: "/sandbox/mail",
      open: true,
      answer: () => ({ status: 200, body: [...mailsIn(store).values()] }),
    },
  ],
});
