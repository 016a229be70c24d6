import SuggestAddress from "@phosphor-icons/core/regular/address-book.svg?raw";
import deskew from "@phosphor-icons/core/regular/angle.svg?raw";
import rotateRight from "@phosphor-icons/core/regular/arrow-clockwise.svg?raw";
import rotateLeft from "@phosphor-icons/core/regular/arrow-counter-clockwise.svg?raw";
import back from "@phosphor-icons/core/regular/arrow-left.svg?raw";
import undo from "@phosphor-icons/core/regular/arrow-u-up-left.svg?raw";
import redo from "@phosphor-icons/core/regular/arrow-u-up-right.svg?raw";
import width from "@phosphor-icons/core/regular/arrows-out-line-horizontal.svg?raw";
import despeckle from "@phosphor-icons/core/regular/broom.svg?raw";
import previousPage from "@phosphor-icons/core/regular/caret-left.svg?raw";
import firstPage from "@phosphor-icons/core/regular/caret-line-left.svg?raw";
import lastPage from "@phosphor-icons/core/regular/caret-line-right.svg?raw";
import nextPage from "@phosphor-icons/core/regular/caret-right.svg?raw";
import blkwht from "@phosphor-icons/core/regular/circle-half.svg?raw";
import contrast from "@phosphor-icons/core/regular/circle-half-tilt.svg?raw";
import fitpage from "@phosphor-icons/core/regular/corners-out.svg?raw";
import crop from "@phosphor-icons/core/regular/crop.svg?raw";
import onImageNavigation from "@phosphor-icons/core/regular/cursor-click.svg?raw";
import more from "@phosphor-icons/core/regular/dots-three.svg?raw";
import grayscale from "@phosphor-icons/core/regular/drop-half.svg?raw";
import lineRemoval from "@phosphor-icons/core/regular/eraser.svg?raw";
import flag2 from "@phosphor-icons/core/regular/flag.svg?raw";
import overscan from "@phosphor-icons/core/regular/frame-corners.svg?raw";
import highlightCaptured from "@phosphor-icons/core/regular/highlighter.svg?raw";
import suggest from "@phosphor-icons/core/regular/lightbulb.svg?raw";
import fieldNavigation from "@phosphor-icons/core/regular/list-checks.svg?raw";
import autocomplete from "@phosphor-icons/core/regular/magic-wand.svg?raw";
import zoomOut from "@phosphor-icons/core/regular/magnifying-glass-minus.svg?raw";
import zoomIn from "@phosphor-icons/core/regular/magnifying-glass-plus.svg?raw";
import color from "@phosphor-icons/core/regular/palette.svg?raw";
import fixIssues from "@phosphor-icons/core/regular/pencil-simple.svg?raw";
import zoom from "@phosphor-icons/core/regular/percent.svg?raw";
import insertRowBelow from "@phosphor-icons/core/regular/rows-plus-bottom.svg?raw";
import insertRowAbove from "@phosphor-icons/core/regular/rows-plus-top.svg?raw";
import brighten from "@phosphor-icons/core/regular/sun.svg?raw";
import trash from "@phosphor-icons/core/regular/trash.svg?raw";
import onIssueNavigation from "@phosphor-icons/core/regular/warning.svg?raw";

/** SVG markup by the name of a command. */
export const icons = {
  firstPage,
  previousPage,
  nextPage,
  lastPage,
  zoomOut,
  zoomIn,
  zoom,
  fitpage,
  width,
  highlightCaptured,
  suggest,
  onImageNavigation,
  fieldNavigation,
  onIssueNavigation,
  SuggestAddress,
  more,
  undo,
  redo,
  rotateLeft,
  rotateRight,
  crop,
  grayscale,
  blkwht,
  color,
  deskew,
  despeckle,
  overscan,
  lineRemoval,
  brighten,
  contrast,
  fixIssues,
  trash,
  flag2,
  back,
  autocomplete,
  insertRowAbove,
  insertRowBelow,
};
