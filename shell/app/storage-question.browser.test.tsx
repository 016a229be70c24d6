import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { type AppConfig, defaultConfig } from "#shell/config";
import { updateAppContext } from "#shell/context";
import { serviceRequest } from "#shell/net";
import { useStart } from "#shell/start";
import { render } from "#shell/widgets/testing";
import { StorageQuestion } from "./storage-question.tsx";

const configWith = (css_private_url: string): AppConfig => ({
  ...defaultConfig,
  library: { ...defaultConfig.library, css_private_url },
});

test("a content storage that only the configuration names gets the token once the user agrees", async () => {
  const storage = "https://storage.example/files";
  const tokenAt = (url: string) => serviceRequest("get", url).headers.Authorization;
  const question = page.getByRole("dialog", { name: "Send your access token to storage.example" });
  useStart.setState({ initialised: true });
  updateAppContext({ baseUrl: "https://platform.example", token: "app", config: configWith(storage) });

  render(<StorageQuestion />);
  await question.getByRole("button", { name: "Cancel" }).click();
  await expect.element(question).not.toBeInTheDocument();
  expect(tokenAt(storage)).toBeUndefined();

  render(<StorageQuestion />);
  await question.getByRole("button", { name: "Send" }).click();
  expect([tokenAt(storage), tokenAt("https://other.example/")]).toEqual(["Bearer app", undefined]);

  localStorage.clear();
  updateAppContext({ baseConfig: configWith(storage) });
  expect(tokenAt(storage)).toBe("Bearer app");
});
