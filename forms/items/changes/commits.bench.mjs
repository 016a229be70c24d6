/*
 * Measures one commit in a form of 500 properties, first with plain checks and then with FEEL
 * constraints, and compares it with the same in a form of 20. `prepare` builds a form, runs one
 * round to prove that it works, and returns the round for `fastest` to time.
 */
import { fastest, importSource, report } from "#tools/bench";

const { createTestForm } = await importSource("forms/items/testing/test-form.ts");
const commitsPerRound = 200;

/** Every property is required, limited and the source of a rule; with `constrained`, it also reads its neighbor. */
async function prepare(size, constrained) {
  const names = Array.from({ length: size }, (_, index) => `field${index}`);
  // The last name wraps around to the first: with 20 names, field19 points at field0.
  const next = (index) => names[(index + 1) % size];
  const constraint = (other) => ({
    type: "feel",
    expression: `? != data.${other}`,
    components: [{ type: "property", value: other }],
  });
  const property = (index) => ({
    type: "string",
    qvMaxLength: 8,
    ...(constrained && { qvExpressions: { constraints: { differs: constraint(next(index)) } } }),
  });
  const form = createTestForm({
    schema: { required: names, properties: Object.fromEntries(names.map((name, i) => [name, property(i)])) },
    data: Object.fromEntries(names.map((name) => [name, name])),
    rules: names.map((propertyPath, index) => {
      return { propertyPath, operator: "!==", value: "", action: "show", targetPropertyPath: next(index) };
    }),
  });
  const commitAll = async () => {
    // "far too long" has 12 characters, over the limit of 8, and "valid" fits. Alternating also
    // makes each commit a real change, as an equal value would be skipped.
    for (let count = 0; count < commitsPerRound; count++)
      await form.commit(names.at(-1), count % 2 ? "valid" : "far too long");
    if (form.commands.filter(({ type }) => type === "validate").length !== commitsPerRound / 2)
      throw new Error("The commits weren't checked.");
    // Emptied so that the next round counts its own commands.
    form.commands.length = 0;
  };
  await commitAll();
  return commitAll;
}

for (const constrained of [false, true]) {
  const [small, large] = await fastest(15, await prepare(20, constrained), await prepare(500, constrained));
  const name = `One commit with its rule and ${constrained ? "FEEL constraints" : "checks"} among 500 controls`;
  report(name, (1000 * large) / commitsPerRound, "µs");
  // The ratio stays near 1 if the cost of a commit doesn't grow with the form.
  report(name, large / small, "times one among 20", { atMost: 2 });
}
