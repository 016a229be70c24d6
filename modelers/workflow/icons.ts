import { icons } from "#diagram/stencilsets";
import { glyphs, inOrder } from "#modelers/icons";

/** The glyphs that hosts' stylesheets may name by their code points. */
const order =
  "default delete edit_cancel edit help add canvas_caret_down canvas_caret_left canvas_caret_right " +
  "canvas_caret_up capture_task caret_down";

export default inOrder(order, { ...glyphs, ...icons });
