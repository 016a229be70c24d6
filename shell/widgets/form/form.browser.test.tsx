import { type ReactNode, useState } from "react";
import { expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { DialogFrame } from "../dialog/dialog-frame.tsx";
import { confirmLeave } from "../guard/unsaved-work.ts";
import { render } from "../testing/render.tsx";
import { tap } from "../testing/tap.ts";
import { DateField } from "./date-field.tsx";
import { FormRow } from "./form-row.tsx";
import type { FormFields } from "./form-state.ts";
import { SaveBar } from "./save-bar.tsx";
import { TextInput } from "./text-input.tsx";
import { useForm } from "./use-form.ts";

interface Car {
  owner: string;
  mileage: string;
}

const fields: FormFields<Car> = {
  owner: { label: "Owner" },
  mileage: {
    label: "Mileage",
    check: (value) => (/^\d+$/.test(value) ? undefined : "Enter a whole number."),
  },
};

const stored: Car = { owner: "", mileage: "82140" };

function CarForm({ save }: { save(car: Car): Promise<boolean> }) {
  const form = useForm(stored, fields);
  return (
    <>
      <div>
        <FormRow form={form} name="owner">
          {(field) => <TextInput {...field} />}
        </FormRow>
        <FormRow form={form} name="mileage">
          {(field) => <TextInput {...field} />}
        </FormRow>
        <button type="button" onClick={() => form.set("owner", "")}>
          Clear
        </button>
      </div>
      <SaveBar form={form} onSave={save} />
    </>
  );
}

const button = (name: string) => page.getByRole("button", { name });

test("a form counts its changes and goes to what is wrong before it saves", async () => {
  const save = vi.fn(async () => true);
  render(<CarForm save={save} />);
  await page.getByLabelText("Owner").fill("Brandt");
  await expect.element(page.getByText("was empty")).toBeVisible();
  await page.getByLabelText("Mileage").fill("unknown");
  await expect.element(page.getByText("2 changes")).toBeVisible();
  await expect.element(page.getByRole("alert")).not.toBeInTheDocument();
  await button("Save").click();
  await expect.element(page.getByLabelText("Mileage")).toHaveFocus();
  await expect.element(page.getByText("1 to correct: Mileage")).toBeVisible();
  expect(save).not.toHaveBeenCalled();
  await page.getByLabelText("Mileage").fill("82140");
  await expect.element(page.getByText("1 change")).toBeVisible();
  await userEvent.keyboard("{ControlOrMeta>}s{/ControlOrMeta}");
  expect(save).toHaveBeenCalledWith({ owner: "Brandt", mileage: "82140" });
  await expect.element(page.getByText("1 change")).not.toBeInTheDocument();
});

test("in a narrow panel, what a field was takes a line below it", async () => {
  render(
    <div style={{ width: 420 }}>
      <CarForm save={async () => true} />
    </div>,
  );
  const owner = page.getByLabelText("Owner");
  await owner.fill("Brandt");
  const was = page.getByText("was empty").element().getBoundingClientRect();
  expect(was.top).toBeGreaterThanOrEqual(owner.element().getBoundingClientRect().bottom);
  expect(was.height).toBeLessThan(30);
});

function OwnerField() {
  const [owner, setOwner] = useState("");
  return (
    <>
      <input aria-label="Owner" value={owner} onChange={({ target }) => setOwner(target.value)} />
      <button type="button" onClick={() => setOwner("")}>
        Clear
      </button>
    </>
  );
}

/** As in a form of the forms service. */
function showInShadow(host: HTMLElement | null): void {
  if (host && !host.shadowRoot)
    host.attachShadow({
      mode: "open",
    }).innerHTML = `<input aria-label="Owner"><button onclick="this.previousSibling.value = ''">Clear</button>`;
}

const carDialog = (save: () => Promise<boolean>, field: ReactNode) => (
  <DialogFrame
    open
    title="Save car"
    onClose={() => {}}
    main={{ label: "Save", run: (dialog) => dialog.closeIf(save()) }}
  >
    {field}
  </DialogFrame>
);

test.each([
  ["a form", (save: () => Promise<boolean>) => <CarForm save={save} />],
  ["a dialog", (run: () => Promise<boolean>) => carDialog(run, <OwnerField />)],
  ["a custom element", (run: () => Promise<boolean>) => carDialog(run, <div ref={showInShadow} />)],
])("%s takes no entries while it saves, which would lose them", async (_, show) => {
  let fail = () => {};
  render(
    show(
      () =>
        new Promise((resolve) => {
          fail = () => resolve(false);
        }),
    ),
  );
  const owner = page.getByLabelText("Owner");
  await owner.fill("Brandt");
  await button("Save").click();
  (owner.element() as HTMLElement).focus();
  await userEvent.keyboard("{End}, Jan");
  await button("Clear").click();
  await expect.element(owner).toHaveValue("Brandt");
  fail();
  await expect.element(button("Save")).toBeEnabled();
  await userEvent.keyboard("{End}, Jan");
  await expect.element(owner).toHaveValue("Brandt, Jan");
});

/** A question beside the form saves it, and the form can be used again before that has ended. */
function AskedForm({ save }: { save(): Promise<boolean> }) {
  const form = useForm(stored, fields);
  const change = (name: keyof Car) => (value: string) => form.set(name, value);
  return (
    <>
      <TextInput aria-label="Owner" value={form.values.owner} onChange={change("owner")} />
      <TextInput aria-label="Mileage" value={form.values.mileage} onChange={change("mileage")} />
      <button type="button" onClick={() => form.submit(save)}>
        Apply
      </button>
      {form.changed.join()}
    </>
  );
}

test("what is entered after a form was sent stays when that is saved", async () => {
  let endSave = () => {};
  const saved = new Promise<boolean>((resolve) => {
    endSave = () => resolve(true);
  });
  render(<AskedForm save={() => saved} />);
  await page.getByLabelText("Owner").fill("Brandt");
  await button("Apply").click();
  await page.getByLabelText("Mileage").fill("5");
  await expect.element(page.getByText("owner,mileage")).toBeVisible();
  endSave();
  await expect.element(page.getByText("owner,mileage")).not.toBeInTheDocument();
  await expect.element(page.getByLabelText("Mileage")).toHaveValue("5");
});

function CoveredForm({ save }: { save(car: Car): Promise<boolean> }) {
  const [isAsked, setAsked] = useState(true);
  return (
    <>
      <CarForm save={save} />
      <DialogFrame open={isAsked} title="Import" onClose={() => setAsked(false)}>
        Choose a file.
      </DialogFrame>
    </>
  );
}

test("Ctrl S saves only what is on the screen, and nothing behind a dialog", async () => {
  const save = vi.fn(async () => true);
  const saveHidden = vi.fn(async () => true);
  render(
    <>
      <div hidden>
        <CarForm save={saveHidden} />
      </div>
      <CoveredForm save={save} />
    </>,
  );
  await expect.element(page.getByRole("dialog")).toBeVisible();
  await userEvent.keyboard("{ControlOrMeta>}s{/ControlOrMeta}");
  expect(save).not.toHaveBeenCalled();
  await button("Cancel").click();
  await userEvent.keyboard("{ControlOrMeta>}s{/ControlOrMeta}");
  expect(save).toHaveBeenCalledOnce();
  expect(saveHidden).not.toHaveBeenCalled();
});

test("changes are lost only after a question", async () => {
  const leave = vi.fn();
  render(<CarForm save={async () => true} />);
  await page.getByLabelText("Owner").fill("Brandt");
  confirmLeave(leave);
  await button("Cancel").click();
  expect(leave).not.toHaveBeenCalled();
  await expect.element(page.getByLabelText("Owner")).toHaveValue("Brandt");
  confirmLeave(leave);
  await page.getByRole("dialog").getByRole("button", { name: "Discard" }).click();
  expect(leave).toHaveBeenCalledOnce();
  await expect.element(page.getByLabelText("Owner")).toHaveValue("");
});

test("whoever leaves during a save waits for it, and is asked only if it fails", async () => {
  const saves: ((isSaved: boolean) => void)[] = [];
  render(<CarForm save={() => new Promise((resolve) => saves.push(resolve))} />);
  const dialog = page.getByRole("dialog");
  const leave = vi.fn(() => dialog.query());
  await page.getByLabelText("Owner").fill("Brandt");
  await button("Save").click();
  confirmLeave(leave);
  await expect.element(dialog).not.toBeInTheDocument();
  expect(leave).not.toHaveBeenCalled();
  saves[0]?.(false);
  await button("Cancel").click();
  await button("Save").click();
  confirmLeave(leave);
  saves[1]?.(true);
  await expect.poll(() => leave.mock.results).toEqual([{ type: "return", value: null }]);
});

function FieldAbove({ press }: { press(): void }) {
  const form = useForm(stored, fields);
  return (
    <>
      <FormRow form={form} name="mileage">
        {(field) => <TextInput {...field} />}
      </FormRow>
      <button type="button" style={{ display: "block", height: 12 }} onClick={press}>
        Below
      </button>
    </>
  );
}

test.each(["click", "tap"])("an error that shows moves nothing away from under a %s", async (way) => {
  const press = vi.fn();
  render(<FieldAbove press={press} />);
  await page.getByLabelText("Mileage").fill("unknown");
  if (way === "tap") await tap(button("Below").element());
  else await button("Below").click();
  await expect.element(page.getByRole("alert")).toBeVisible();
  expect(press).toHaveBeenCalledOnce();
});

function Visit({ save }: { save(): Promise<boolean> }) {
  const form = useForm({ begin: "" }, { begin: { label: "Begin" } });
  return (
    <>
      <FormRow form={form} name="begin">
        {(field) => <DateField {...field} withTime />}
      </FormRow>
      <SaveBar form={form} onSave={save} />
    </>
  );
}

test("half a date is neither hidden nor saved as none", async () => {
  const save = vi.fn(async () => true);
  render(<Visit save={save} />);
  const begin = page.getByLabelText("Begin");
  await begin.click();
  await userEvent.keyboard("12202026 8");
  await button("Save").click();
  await expect.element(begin).toHaveFocus();
  expect(save).not.toHaveBeenCalled();
  (begin.element() as HTMLElement).blur();
  await expect.element(begin).not.toHaveStyle({ color: "rgba(0, 0, 0, 0)" });
  await begin.fill("2026-12-20T08:00");
  await button("Save").click();
  expect(save).toHaveBeenCalledOnce();
});

/** Two fields, of which the one that was changed last would have the focus if it were shown anew. */
function Names() {
  const [names, setNames] = useState(["Proposal", ""]);
  const [entered, setEntered] = useState(0);
  return names.map((name, index) => (
    <TextInput
      // biome-ignore lint/suspicious/noArrayIndexKey: the fields stay in their places.
      key={index}
      aria-label={`Name ${index + 1}`}
      autoFocus={index === entered}
      value={name}
      onChange={(next) => {
        setEntered(index);
        setNames(names.with(index, next));
      }}
    />
  ));
}

test("typing replaces a proposed text, and nothing that was typed", async () => {
  render(<Names />);
  await userEvent.keyboard("Brandt");
  await expect.element(page.getByLabelText("Name 1")).toHaveValue("Brandt");
  await userEvent.keyboard("{Tab}Okafor");
  await expect.element(page.getByLabelText("Name 2")).toHaveValue("Okafor");
});

function Letter({ name, text }: { name: string; text: string }) {
  const [value, setValue] = useState(text);
  return <TextInput keepsLines aria-label={name} value={value} onChange={setValue} />;
}

test("a changed text keeps its line breaks, and a pasted one brings its own", async () => {
  render(
    <>
      <Letter name="Stored" text={"Dear Jan,\n\nwelcome"} />
      <Letter name="New" text="Dear Jan" />
    </>,
  );
  const stored = page.getByLabelText("Stored");
  await expect.element(stored).toBeVisible();
  await userEvent.keyboard("{Tab}{ControlOrMeta>}{End}{/ControlOrMeta}.");
  await expect.element(stored).toHaveValue("Dear Jan,\n\nwelcome.");
  const letter = page.getByLabelText("New");
  await userEvent.keyboard("{Tab}{End}");
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", ",\r\n\r\nwelcome\r\n");
  letter
    .element()
    .dispatchEvent(new ClipboardEvent("paste", { clipboardData, bubbles: true, cancelable: true }));
  await expect.element(letter).toHaveFocus();
  await userEvent.keyboard(".");
  await expect.element(letter).toHaveValue("Dear Jan,\n\nwelcome.");
});
