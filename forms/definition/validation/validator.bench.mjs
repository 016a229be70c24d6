/*
 * Measures whether checking one property stays about as quick in a form of 500 properties as in
 * one of 20. Each run validates `field10` 200 times, so a run's time divided by `repeats` is that
 * of one check, and the ratio of the two runs is reported against a bound of 2.
 */
import { fastest, importSource, report } from "#tools/bench";

const { createFormsValidator } = await importSource("forms/definition/index.ts");
const repeats = 200;

const [few, many] = await fastest(10, checkOneOf(20), checkOneOf(500));
report("Checking one value among 500", many / repeats, "ms");
report("Checking one value among 500", many / few, "of the time among 20", { below: 2 });

/** Each property is required, has limits, and has a constraint that reads its neighbor. */
function checkOneOf(count) {
  const names = Array.from({ length: count }, (_, index) => `field${index}`);
  // For index 0, `at(-1)` names the last property, so each one has a neighbor.
  const property = (index) => ({
    type: "integer",
    qvMinimum: 0,
    qvExpressions: { constraints: { a: { type: "feel", expression: `? > data.${names.at(index - 1)}` } } },
  });
  const properties = Object.fromEntries(names.map((name, index) => [name, property(index)]));
  const validator = createFormsValidator({ type: "object", required: names, properties });
  const data = Object.fromEntries(names.map((name) => [name, 1]));
  return () => {
    for (let round = 0; round < repeats; round++) {
      // All values are 1, so `1 > 1` must give exactly one problem. Otherwise the timing would be
      // of a check that did nothing.
      if (validator.validateProperty(data, "field10").length !== 1)
        throw new Error("The constraint didn't fail.");
    }
  };
}
