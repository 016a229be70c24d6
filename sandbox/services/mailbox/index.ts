import { randomUUID } from "node:crypto";
import { type Answer, html, page, type ServiceFactory, type Store } from "#sandbox/kernel";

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

/** Shows developers what was sent, the latest first, and gives tests a list. */
export const mailbox: ServiceFactory = (store) => ({
  name: "mailbox",
  routes: [
    {
      method: "GET",
      path: "/sandbox/mail",
      open: true,
      answer({ headers }) {
        const mails = [...mailsIn(store).values()];
        return headers.accept?.includes("text/html")
          ? mailPage(mails.reverse())
          : { status: 200, body: mails };
      },
    },
  ],
});

const mailPage = (mails: SentMail[]): Answer =>
  page(
    "Sent mail",
    html`<main class="wide"><h1>Sent mail</h1>
${mails.length === 0 && html`<p class="soft">Nothing has been sent yet.</p>`}
${mails.map(
  ({ subject, to, time, text, html: markup, attachments = [] }) => html`<h2>${subject || "No subject"}</h2>
<p class="soft">To ${to}, ${new Date(time).toLocaleString("en-US")}</p>
<p class="mail">${linked(text || markup)}</p>
${attachments.map(({ name }) => html`<p class="soft">Attached: ${name}</p>`)}`,
)}</main>`,
  );

/** A text whose web addresses can be followed. */
const linked = (text: string) =>
  text
    .split(/(https?:\/\/[^\s"<>]+)/)
    .map((piece, index) => (index % 2 ? html`<a href="${piece}">${piece}</a>` : html`${piece}`));
