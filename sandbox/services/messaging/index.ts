/*
 * Accepts outbound jobs for e-mail, fax and SMS and files them in the mailbox instead of
 * delivering them. One table describes how the channels differ, and a single handler serves them
 * all: it checks the members of the job, lets the channel read the content, checks the
 * destinations and then stores one entry for each. Everything is checked before the first entry is
 * stored, so a refused job leaves nothing behind.
 */
import { randomUUID } from "node:crypto";
import {
  asFields,
  bodyFields,
  type Fields,
  malformed,
  optionalList,
  optionalText,
  type Route,
  readBase64,
  refuseUnknown,
  requireText,
  type ServiceFactory,
} from "#sandbox/kernel";
import { type SentMail, sendMail } from "#sandbox/services/mailbox";

/** A kind of outbound job. */
interface Channel {
  /**
   * The last segment of the route.
   */
  path: string;
  /** The member of a destination that holds its address, and what a valid one looks like. */
  destination: string;
  /**
   * Must not have the "g" flag, because test() would then remember its position from one address
   * to the next.
   */
  pattern: RegExp;
  /**
   * What a job may contain besides its destinations; the handler refuses other members.
   */
  members: string[];
  /**
   * Leave out fields that don't apply rather than setting them to undefined, which would replace
   * the blank defaults in sendMail.
   */
  read(job: Fields): Partial<SentMail>;
}

/** 4 to 15 digits, with the signs that people write between them, as in "(212) 555-0100" or "01.42.68.53.00". */
const PHONE_NUMBER = /^\+?(?:[\s()./–-]*\d){4,15}$/;

const channels: Channel[] = [
  {
    path: "emails",
    destination: "email",
    pattern: /^[^\s@]+@[^\s@]+$/,
    members: ["options", "body", "attachments"],
    // The subject is taken out of the options so that it doesn't show up among the headers as
    // well.
    read(job) {
      const [body, ...others] = readParts(job, "body");
      if (!body || others.length) throw malformed("body must have exactly one part");
      const { subject, ...options } = optionsOf(job, "email_options");
      return {
        subject: optionalText({ subject }, "subject") ?? "",
        [body.type === "html" ? "html" : "text"]: body.content.toString(),
        headers: asHeaders(options),
        attachments: readParts(job, "attachments").map(summary),
      };
    },
  },
  {
    path: "faxes",
    destination: "fax",
    pattern: PHONE_NUMBER,
    members: ["options", "documents"],
    // Only parts of type "text" can be read in the mailbox. Other documents appear just by name,
    // type and size.
    read(job) {
      const documents = readParts(job, "documents");
      if (!documents.length) throw malformed("A fax needs at least one document");
      return {
        channel: "fax",
        text: documents
          .flatMap(({ type, content }) => (type === "text" ? [content.toString()] : []))
          .join("\n"),
        headers: asHeaders(optionsOf(job, "translation_options")),
        attachments: documents.map(summary),
      };
    },
  },
  {
    path: "sms",
    destination: "sms",
    pattern: PHONE_NUMBER,
    members: ["sms_text"],
    read: (job) => ({ channel: "sms", text: requireText(job, "sms_text") }),
  },
];

/** Outbound e-mail, fax and SMS. Each destination of a job gets an entry in the mailbox. */
export const messaging: ServiceFactory = (store) => ({
  name: "messaging",
  routes: channels.map(
    (channel): Route => ({
      method: "POST",
      path: `/mra/v1/outbound/${channel.path}`,
      // The job id is made up for the answer and not stored, so it can't be used to find the
      // entries later.
      async answer(call) {
        const job = await bodyFields(call);
        refuseUnknown(job, ["destinations", ...channel.members]);
        const message = { ...channel.read(job), from: call.caller.email };
        for (const to of readDestinations(job, channel)) sendMail(store, { ...message, to });
        return { status: 201, body: { job_id: randomUUID() } };
      },
    }),
  ),
});

/**
 * One wrong address refuses the whole job, even if the others are valid.
 */
function readDestinations(job: Fields, { destination, pattern }: Channel): string[] {
  const addresses = optionalList(job, "destinations").map((entry) =>
    requireText(asFields(entry, "A destination"), destination),
  );
  if (!addresses.length) throw malformed("The job has no destination");
  const wrong = addresses.find((address) => !pattern.test(address));
  if (wrong) throw malformed(`"${wrong}" is no valid ${destination} destination`);
  return addresses;
}

interface Part {
  name: string;
  type: string;
  /**
   * The decoded bytes, so their length is the real size and not that of the base64 text.
   */
  content: Buffer;
}

const readParts = (job: Fields, member: string): Part[] =>
  optionalList(job, member).map((entry) => {
    const part = asFields(entry, `A part of ${member}`);
    return {
      name: requireText(part, "name"),
      type: requireText(part, "type"),
      content: readBase64(part, "data"),
    };
  });

/**
 * Drops the content: the mailbox keeps only what describes an attachment.
 */
const summary = ({ name, type, content }: Part) => ({ name, type, size: content.length });

/**
 * Reads one named group of options, such as options.email_options.
 */
const optionsOf = (job: Fields, name: string): Fields =>
  asFields(asFields(job.options, "options")[name], name);

/** Delivery options have no effect in the mailbox, which only lists them. */
const asHeaders = (options: Fields): string =>
  Object.entries(options)
    .map(([name, value]) => `${name}: ${name.includes("password") ? "***" : value}`)
    .join("\n");
