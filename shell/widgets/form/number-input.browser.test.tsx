import { useState } from "react";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { render } from "../testing/render.tsx";
import { NumberInput } from "./number-input.tsx";

function AmountField() {
  const [amount, setAmount] = useState("10426");
  return (
    <div style={{ width: 200 }}>
      <input aria-label="Before" />
      <NumberInput aria-label="Amount" value={amount} onChange={setAmount} decimals={2} />
      <output>{amount}</output>
      <button
        type="button"
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => setAmount("10426")}
      >
        Discard
      </button>
    </div>
  );
}

test("a number loses its groups when it is edited, and the Tab key selects it all", async () => {
  render(<AmountField />);
  const [before, amount] = [page.getByLabelText("Before"), page.getByLabelText("Amount")];
  const digits = page.getByRole("status");
  await expect.element(amount).toHaveValue("10,426.00");
  await amount.click();
  await userEvent.keyboard("{Home}{Delete}");
  await expect.element(digits).toHaveTextContent(/^426$/);
  await before.click();
  await userEvent.keyboard("{Tab}1,5");
  await expect.element(digits).toHaveTextContent(/^1,5$/);
  await userEvent.keyboard("{Tab}");
  await expect.element(amount).toHaveValue("1,5");
  await amount.fill("2512.5");
  await before.click();
  await amount.fill("7");
  await expect.element(digits).toHaveTextContent(/^7$/);
  // The field keeps the focus.
  await page.getByRole("button", { name: "Discard" }).click();
  await expect.element(amount).toHaveValue("10,426.00");
});
