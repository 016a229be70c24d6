import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { answerCalls } from "#shell/net/testing";
import { OpenDialog } from "#shell/widgets";
import { render } from "#shell/widgets/testing";
import EmailSender from "./email-sender.tsx";

test("a file from an address isn't attached after its dialog was closed", async () => {
  let arrive = () => {};
  const body = new ReadableStream({
    start(controller) {
      arrive = () => {
        controller.enqueue(new TextEncoder().encode("%PDF"));
        controller.close();
      };
    },
  });
  answerCalls(() => new Response(body, { headers: { "content-type": "application/pdf" } }));
  render(
    <>
      <EmailSender />
      <OpenDialog />
    </>,
  );
  const attach = async (name: string) => {
    await page.getByRole("button", { name: "Attach from URL" }).click();
    await page.getByRole("textbox", { name: "URL" }).fill("https://files.example/a");
    await page.getByRole("textbox", { name: "File name" }).fill(name);
    await page.getByRole("dialog").getByRole("button", { name: "Attach" }).click();
  };
  await attach("called-off.pdf");
  await page.getByRole("dialog").getByRole("button", { name: "Cancel" }).click();
  await expect.element(page.getByRole("dialog")).not.toBeInTheDocument();
  arrive();
  answerCalls(() => new Response("%PDF", { headers: { "content-type": "application/pdf" } }));
  await attach("wanted.pdf");
  await expect.element(page.getByText("wanted.pdf")).toBeVisible();
  expect(page.getByText("called-off.pdf").elements()).toEqual([]);
});
