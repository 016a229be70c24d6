export { BoundUrl } from "./bound-url.ts";
export { ComponentMapper, type ControlRegistration, registerControls } from "./component-mapper.ts";
export {
  Config,
  type ConfigOf,
  type ControlConfig,
  cssLength,
  declaration,
  type InputConfig,
  inputDefaults,
} from "./config.ts";
export { ContainerElement, getDimensions } from "./container-element.ts";
export { ControlElement } from "./control-element.ts";
export {
  descendantControls,
  getHostControl,
  getLayerHost,
  getTopContainer,
  isControl,
} from "./control-tree.ts";
export { ControlsRenderer } from "./controls-renderer.ts";
export { ERRORS_CHANGED_EVENT, type ErrorsChangedDetail } from "./error-display.ts";
export { composeErrorMessage } from "./error-wording.ts";
export { getZoomInfo } from "./geometry.ts";
export { areValuesEqual, InputControlElement, isTextEdit, type RepeatHost } from "./input-control-element.ts";
export {
  OwnLocalization,
  Qz5SingletonDateLocalizationHelper,
  Qz5SingletonNumberLocalizationHelper,
  type RuntimeStrings,
} from "./localization.ts";
export { PopupPlacer, SCROLLED_EVENT } from "./popup-placer.ts";
export { RuntimeMessageHelper } from "./runtime-message-helper.ts";
export { Qz5SingletonControlsHelper, readSharedState } from "./shared-state.ts";
export { type ControlStyles, createHostSheet } from "./style-sheets.ts";
export { getColorIndicator, toBackgroundImage } from "./svg-backgrounds.ts";
export { ThemedElement } from "./themed-element.ts";
export { Tooltips } from "./tooltips.ts";
