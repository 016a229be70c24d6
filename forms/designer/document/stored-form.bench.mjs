/*
 * Times `setActiveForm` on forms of 200 and 2,000 controls, to show how the cost of storing grows
 * with the form.
 */
import { fastest, importSource, report } from "#tools/bench";

const { buildForm, createTestContext } = await importSource("forms/designer/testing/forms.ts");

const [few, many] = await fastest(15, storeOneOf(200), storeOneOf(2000));
report("Storing a form of 2,000 controls, as after each change", many, "ms");
// Ten times the controls would take about 10 times as long if linear and about 100 if quadratic,
// so 25 tells them apart.
report("Storing a form of 2,000 controls", many / few, "times one of 200", { below: 25 });

function storeOneOf(count) {
  const controls = Array.from({ length: count }, (_, index) => ({
    id: `c${index}`,
    cell: [index + 1, 1],
    runtime: { propertyPath: `p${index}`, required: true },
  }));
  // Built outside the returned function, so that only storing is timed.
  const { formClientAPIService } = createTestContext(buildForm(controls));
  return () => {
    const form = formClientAPIService.setActiveForm();
    // Each control requires a path of its own, so a complete schema has `count` required names.
    if (form?.content.formSchema?.required.length !== count) throw new Error("The form isn't stored.");
  };
}
