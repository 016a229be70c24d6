import { expect, test } from "vitest";
import { attachmentType, type EmailDraft, emailJob, faxJob, splitRecipients } from "./jobs.ts";

test.each([
  ["a@x", ["a@x"]],
  ["a@x, b@x、c@x", ["a@x", "b@x", "c@x"]],
  ["A@x;b@x , c@x; a@x", ["a@x", "b@x", "c@x"]],
  ["040 1\n089 2\t030 3\n", ["040 1", "089 2", "030 3"]],
  ["０３－１２３４－５６７８；ａ＠ｘ", ["03-1234-5678", "a@x"]],
  [" , ", []],
  ['"Ng, Bo" <b@x>, c@x;Ana Díaz <a@x>\n<d@x>', ["b@x", "c@x", "a@x", "d@x"]],
  [
    "a@x <a@x>, 'b@x' <mailto:b@x>; boss, c@x<c@x>; 'd@x', \u202a+49 40\u202c",
    ["a@x", "b@x", "boss", "c@x", "d@x", "+49 40"],
  ],
  ["Ng, Bo <b@x>; O'Neill, Ana <a@x>; c@x, boss, Ida <d@x>", ["b@x", "a@x", "c@x", "boss", "d@x"]],
])("recipients %j", (text, expected) => expect(splitRecipients(text)).toEqual(expected));

test("an attachment's type follows its last extension", () => {
  const names = ["report.PPTX", "a.b.txt", "archive.zip", "README", "pdf"];
  expect(names.map(attachmentType)).toEqual(["PPT", "text", "unspec", "unspec", "unspec"]);
});

test("an e-mail has only the options that are set, and its body in UTF-8", () => {
  const draft: EmailDraft = {
    recipients: "a@x",
    subject: "",
    bodyMode: "html",
    text: "Hallo,\nGrüße",
    attachments: [],
    from_display_name: "Claims",
    forward_reply: "",
    pull_password: "",
    html_open_tracking: "",
    expiration_days: "7d",
  };
  const data = Buffer.from("<HTML><BODY>Hallo,<br>\nGrüße</BODY></HTML>").toString("base64");
  expect(emailJob(draft)).toStrictEqual({
    options: { email_options: { subject: "", from_display_name: "Claims", expiration_days: 7 } },
    destinations: [{ email: "a@x" }],
    body: [{ name: "email_body.html", type: "html", data }],
  });
  const bodies = {
    "<p>Hallo,\nGrüße</p>": "<p>Hallo,\nGrüße</p>",
    "Hallo,\nAda <ada@x.de>": "Hallo,<br>\nAda &lt;ada@x.de>",
    "x.de?a=1&region=2 &euro;": "x.de?a=1&amp;region=2 &euro;",
    'Hallo,\n<a\nhref="x">A</a> < <b>B</b>\n': 'Hallo,<br>\n<a\nhref="x">A</a> &lt; <b>B</b><br>\n',
  };
  for (const [text, html] of Object.entries(bodies))
    expect(Buffer.from(emailJob({ ...draft, text }).body[0]?.data ?? "", "base64").toString()).toContain(
      html,
    );
  expect(emailJob({ ...draft, expiration_days: "abc" }).options.email_options).not.toHaveProperty(
    "expiration_days",
  );
});

test("a fax begins with its cover text, if it has one", () => {
  const attachments = [{ name: "a.pdf", type: "PDF", data: "AA==" }];
  const draft = {
    recipients: "1",
    attachments,
    resolution: "fine",
    page_size: "a4",
    orientation: "portrait",
  };
  const names = (text: string) => faxJob({ ...draft, text }).documents.map(({ name }) => name);
  expect([names("Hello"), names("")]).toEqual([["fax_body.txt", "a.pdf"], ["a.pdf"]]);
});
