import { choicesSample } from "../choices/sample.ts";
import { completionSample } from "../completion/sample.ts";
import { containersSample } from "../containers/sample.ts";
import { datesSample } from "../dates/sample.ts";
import { dialogSample } from "../dialog/sample.ts";
import { displaySample } from "../display/sample.ts";
import { gridSample } from "../grid/sample.ts";
import { headingListSample } from "../heading-list/sample.ts";
import { optionsSample } from "../options/sample.ts";
import { pickersSample } from "../pickers/sample.ts";
import { richTextSample } from "../rich-text/sample.ts";
import { textSample } from "../text/sample.ts";
import { uploadSample } from "../upload/sample.ts";
import type { SampleForm } from "./sample-form.ts";

/** The forms of the sample page, by heading. */
export const sampleForms: Record<string, SampleForm> = {
  Text: textSample,
  "Rich text": richTextSample,
  Dates: datesSample,
  Upload: uploadSample,
  Options: optionsSample,
  Completion: completionSample,
  Choices: choicesSample,
  Display: displaySample,
  Containers: containersSample,
  Dialog: dialogSample,
  Grids: gridSample,
  Pickers: pickersSample,
  "Heading list": headingListSample,
};
