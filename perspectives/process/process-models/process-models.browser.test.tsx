import { ThemeProvider } from "@mui/material";
import { createRoot } from "react-dom/client";
import { expect, test, vi } from "vitest";
import { page } from "vitest/browser";
import { fakeService } from "#perspectives/process/services/testing";
import { theme } from "#shell/theme";
import WorkflowModeler from "./process-models.tsx";

test("in select mode the page hands over a model, and offers nothing that changes one", async () => {
  fakeService(() => ({ _embedded: { models: [{ id: "1", key: "payout", name: "Pay" }] } }));
  const onSelect = vi.fn();
  createRoot(document.body.appendChild(document.createElement("div"))).render(
    <ThemeProvider theme={theme}>
      <WorkflowModeler onSelect={onSelect} />
    </ThemeProvider>,
  );
  await page.getByText("Pay", { exact: true }).dblClick();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ key: "payout" }), true);
  await expect.element(page.getByLabelText("Show current subscription models only")).toBeInTheDocument();
  expect(page.getByRole("button", { name: /Add new|Import|Debug|Delete/ }).elements()).toEqual([]);
});
