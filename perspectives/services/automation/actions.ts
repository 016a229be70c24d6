/** Runs one step: resolves its inputs, then carries out its action. */
import { saveDocument } from "#base/file";
import { type Failure, failure, success } from "#base/result";
import { noInputFile, resolveFile, resolveValue } from "./inputs.ts";
import { literalText } from "./references.ts";
import { andThen, type StepOutcome, type StepResult, type StepRun } from "./step-run.ts";
import { type AutomationStep, hasOwnInputs, type ResolvedInput, type VariableMapping } from "./steps.ts";
import {
  prepareCaptureUpload,
  runQuarrow,
  type Upload,
  uploadToSignature,
  uploadToStorage,
  uploadToVigilor,
} from "./uploads.ts";
import { startWorkflowInstance } from "./workflow.ts";

/**
 * The actions that work on one input file. Any other name falls through to the branches further
 * down in `runAction`.
 */
const uploads = new Map<string, Upload>([
  ["capture", prepareCaptureUpload],
  ["signature", uploadToSignature],
  ["vigilor", uploadToVigilor],
  ["quarrow", runQuarrow],
  ["css", uploadToStorage],
]);

const isFile = ({ type }: VariableMapping): boolean => type === "file";

/**
 * Chooses by the step's action: an upload takes one file, "workflow" takes resolved values, and
 * "output" hands out files or values. An unknown action ends as a failure.
 */
export async function runAction(run: StepRun): Promise<StepOutcome> {
  const { runAction: action, variableMappings } = run.step;
  const upload = uploads.get(action);
  if (upload) {
    // Only the first file mapping is resolved and uploaded. The other inputs are merely shown,
    // with the literal text of their values, before the upload starts.
    const mapping = variableMappings.find(isFile);
    if (!mapping) return failure(noInputFile);
    return andThen(resolveFile(run, mapping), (file) => {
      run.update({
        inputs: variableMappings.map((other) =>
          other === mapping ? shownFile(file, other) : { ...other, value: literalText(other.value) },
        ),
      });
      return upload(run, file);
    });
  }
  if (action === "workflow")
    return andThen(resolveValues(run), (values) => startWorkflowInstance(run, values));
  if (action === "output") {
    // `every` is also true for an empty list, so an output step without inputs succeeds here with
    // no files.
    if (variableMappings.every(isFile)) return handOutFiles(run);
    return andThen(resolveValues(run), (variables) => success({ result: { variables }, fileName: "" }));
  }
  const reason = `Current runAction not found: ${action}`;
  console.log(reason);
  return failure(reason);
}

const handOutFiles = (run: StepRun): Promise<StepOutcome> =>
  andThen(resolveAll(run, resolveFile, shownFile), (files) => {
    // Saving starts only when all the files are resolved, so a failing input leaves none of them
    // saved.
    for (const file of files) saveDocument(file.name, file, file.type);
    const names = files.map(({ name }) => name);
    return success({ result: { files: names }, fileName: names.join(", ") });
  });

const resolveValues = (run: StepRun): Promise<StepResult<ResolvedInput[]>> =>
  resolveAll(run, resolveValue, (input) => input);

/** What can be known to go wrong with a step before any step has run. */
export function checkStep({ runAction, variableMappings }: AutomationStep): Failure | undefined {
  // The same test as in `runAction`: files that are handed out go by their own names, so their
  // mappings need none.
  const handsOutFiles = runAction === "output" && variableMappings.every(isFile);
  if (!hasOwnInputs(runAction) || handsOutFiles) return undefined;
  // Blanks alone don't count as a name. If the second input is the first unnamed one, the index is
  // 1 and the message says "Input 2".
  const unnamed = variableMappings.findIndex(({ name }) => name.trim() === "");
  return unnamed < 0 ? undefined : failure(`Input ${unnamed + 1} has no name.`);
}

/** Resolves the step's inputs in their order, and shows each when it is known. */
async function resolveAll<Input>(
  run: StepRun,
  resolve: (run: StepRun, mapping: VariableMapping) => Promise<StepResult<Input>>,
  show: (input: Input, mapping: VariableMapping) => ResolvedInput,
): Promise<StepResult<Input[]>> {
  const resolved: Input[] = [];
  const inputs: ResolvedInput[] = [];
  // One at a time, so that inputs appear in the step's order. The first failure ends the loop, and
  // the inputs shown before it stay visible.
  for (const mapping of run.step.variableMappings) {
    const input = await resolve(run, mapping);
    if (!input.ok) return input;
    resolved.push(input.data);
    inputs.push(show(input.data, mapping));
    // A copy, since `inputs` goes on growing and an update already handed over must not change
    // with it.
    run.update({ inputs: [...inputs] });
  }
  return success(resolved);
}

const shownFile = (file: File, { name, type }: VariableMapping): ResolvedInput => ({
  name,
  type,
  value: file.name,
});
