import { expect, test } from "vitest";
import { updateAppContext } from "#shell/context";
import { answerCalls } from "#shell/net/testing";
import { render } from "#shell/widgets/testing";
import { useObjectForm } from "./use-object-form.ts";

function Members() {
  const form = useObjectForm({ type: "contract", object: { traits: { audit: { one: {} } } }, isNew: false });
  return form.isReady && JSON.stringify(form.members());
}

test("a changed object gets the traits that its type has required since it was created", async () => {
  updateAppContext({ baseUrl: "https://a.example", useProxy: false });
  const required = ["audit", "privacy"].map((trait_name) => ({ trait_name, instance_name: "one" }));
  answerCalls(({ url }) => ({
    _embedded: { collection: url.pathname.endsWith("/required-traits") ? required : [] },
  }));
  render(<Members />);
  await expect.poll(() => document.body.textContent).toContain('{"traits":{"privacy":{"one":{}}}}');
});
