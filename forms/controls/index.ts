/*
 * Gathers the control families into one entry point: it re-exports their classes and helpers, and
 * defineFormControls passes their registrations to registerControls in a single call. The arrays
 * imported here take effect through that call, so a page that uses the controls has to make it.
 * Registration and export are separate: a new family needs its array imported and spread into the
 * list below, and its classes exported only if outside code is to use them. The pickers, for
 * example, are registered but not exported here.
 */
import { choiceControls } from "./choices/index.ts";
import { completionControls } from "./completion/index.ts";
import { containerControls } from "./containers/index.ts";
import { registerControls } from "./core/index.ts";
import { dateControls } from "./dates/index.ts";
import { dialogControls } from "./dialog/index.ts";
import { displayControls } from "./display/index.ts";
import { facetControls } from "./facets/index.ts";
import { formControls } from "./form/index.ts";
import { gridControls } from "./grid/index.ts";
import { headingListControls } from "./heading-list/index.ts";
import { optionControls } from "./options/index.ts";
import { pickerControls } from "./pickers/index.ts";
import { richTextControls } from "./rich-text/index.ts";
import { textControls } from "./text/index.ts";
import { uploadControls } from "./upload/index.ts";

export { CheckBox, RadioGroup, ToggleControl, ToggleSwitch } from "./choices/index.ts";
export { TextAreaWithIntellisense, TextBoxWithIntellisense } from "./completion/index.ts";
export {
  Accordion,
  ComponentsContainer,
  Container,
  GridColumn,
  GridRow,
  HFlex,
  IFrameControl,
  Repeater,
  Section,
  TabControl,
  TabScroller,
  TestWrapper,
  VFlex,
} from "./containers/index.ts";
export {
  ComponentMapper,
  Config,
  ControlElement,
  type ControlStyles,
  ControlsRenderer,
  declaration,
  descendantControls,
  getDimensions,
  OwnLocalization,
  Qz5SingletonControlsHelper,
  Qz5SingletonDateLocalizationHelper,
  Qz5SingletonNumberLocalizationHelper,
  RuntimeMessageHelper,
  readSharedState,
  registerControls,
  SCROLLED_EVENT,
  ThemedElement,
  Tooltips,
} from "./core/index.ts";
export { DateControl, DatePickerPopupControl } from "./dates/index.ts";
export { Dialog } from "./dialog/index.ts";
export {
  ImageButton,
  ImageControl,
  Label,
  Link,
  NotificationCenter,
  RowActions,
  Separator,
  TextButton,
} from "./display/index.ts";
export { type Facet, FacetedFilter, FacetFilteringCheckbox, FacetMulti } from "./facets/index.ts";
export { FormControl, ResponsiveFormGrid } from "./form/index.ts";
export {
  DataGrid,
  Pagination,
  PaginationSelectBox,
  PaginationTextBox,
  PaginationToggleControl,
  RowDragger,
} from "./grid/index.ts";
export { HeadingList } from "./heading-list/index.ts";
export {
  ChipMenu,
  ComboBox,
  ComponentsList,
  MultiSelect,
  SelectBox,
  SimpleList,
  TypeAhead,
  UserControl,
} from "./options/index.ts";
export { RichTextEditor } from "./rich-text/index.ts";
export { TextArea, TextBox, TextEntry } from "./text/index.ts";
export { FileUpload, setUploadAdapter, type UploadAdapter } from "./upload/index.ts";

/** Registers every control type, and every tag that is still free. */
export function defineFormControls(): void {
  // Spreading flattens the families into one array, so registerControls receives the entries of
  // all of them together, in this order. An entry ties a type name to a tag and an element class,
  // as the heading list's does. Browsers throw when a custom element name is defined a second
  // time, which is why a taken tag must be passed over.
  registerControls([
    // One family a line.
    ...formControls,
    ...textControls,
    ...richTextControls,
    ...dateControls,
    ...uploadControls,
    ...optionControls,
    ...completionControls,
    ...choiceControls,
    ...displayControls,
    ...containerControls,
    ...dialogControls,
    ...facetControls,
    ...pickerControls,
    ...headingListControls,
    ...gridControls,
  ]);
}
