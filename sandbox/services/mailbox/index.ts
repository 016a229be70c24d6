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
}

const mailsIn = (store: Store) => store.collection<SentMail>("mailbox/mails");

export function sendMail(store: Store, mail: Omit<SentMail, "id" | "time">): void {
  const id = randomUUID();
  mailsIn(store).put(id, { id, time: new Date().toISOString(), ...mail });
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
