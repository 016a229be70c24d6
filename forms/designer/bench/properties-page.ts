/*
 * Measures how long the designer takes to show the properties of a newly selected control, in a
 * form with a given number of controls. Each call builds a new designer and form, selects ten
 * times and returns the ten times. The function is put on `window`, where the benchmark calls it.
 */
import "../define.ts";
import { nextPaint, timeWork } from "#base/frames";
import { buildForm, type ControlSpec } from "../sample/build-form.ts";

const types = ["text-box", "datetime", "select-box", "text-area", "combo-box"];

/** The page's work for each of ten selections, until its panes have their values and are laid out. */
async function measureSelection(count: number): Promise<number[]> {
  const controls = Array.from(
    { length: count },
    (_, index): ControlSpec => ({
      id: `c${index}`,
      type: types[index % types.length],
      cell: [Math.floor(index / 4) + 1, (index % 4) + 1],
      runtime: { propertyPath: `p${index}` },
    }),
  );
  const designer = document.createElement("kzrd-designer");
  designer.dataset.theme = "YELQLight";
  designer.style.height = "900px";
  designer.setConfiguration();
  // Also removes the designer of an earlier call, which would otherwise add its work to the times.
  document.body.replaceChildren(designer);
  await designer.loadExistingForm(buildForm(controls));

  const { componentRegister: register } = designer.context;
  const times: number[] = [];
  for (let turn = 0; turn < 10; turn++) {
    await nextPaint();
    // Both form sizes select the same five controls, one of each type. Turn 7 selects c2, and no
    // two turns in a row select the same control.
    const id = `c${turn % types.length}`;
    const select = async () => {
      register.unregisterAllFocusElements();
      register.registerFocusElement(register.getComponentModelById(id) as HTMLElement);
      await designer.propertiesWindow?.updatePropertiesWindow();
      // Reading the rectangle forces the layout, so its cost falls within the measured time.
      designer.getBoundingClientRect();
    };
    times.push(await timeWork(select));
    if (designer.propertiesWindow?._currentId !== id) throw new Error(`The window doesn't show ${id}`);
  }
  return times;
}

Object.assign(window, { measureSelection });
