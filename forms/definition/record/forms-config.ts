/** The default sub-records of a control. Each call returns a new one. */

export const getBorderConfig = () => ({
  borderRadius: "",
  color: "",
  onBottom: true,
  onLeft: true,
  onRight: true,
  onTop: true,
  style: "",
  width: { value: "", unit: "px" },
});

/**
 * An undefined argument also gives 4 columns, so `addDesignerGridConfig` can pass its optional
 * count straight on.
 */
export const getDesignerGridConfig = (columns = 4) => ({
  inheritParentColumnCount: true,
  numberOfColumns: columns,
  numberOfRows: 0,
});

/**
 * `RuntimeSettings` takes its member types from the return types of these functions, so adding,
 * renaming or retyping a member here changes the type of a stored control too.
 */
export const getFlexLayoutConfig = () => ({
  alignItems: "flex-start",
  justifyContent: "flex-start",
  showSplitters: true,
});

export const getFontConfig = (alignment = "") => ({
  alignment,
  color: "",
  decoration: "",
  family: "",
  size: "",
  style: "",
  weight: "",
});

/**
 * The runtime grid has its own column count, apart from the one in `getDesignerGridConfig`. Both
 * default to 4, but nothing here links them.
 */
export const getGridConfig = (columns = 4) => ({ gap: 16, numberOfColumns: columns, padding: 16 });

/** Rows and columns count from 1. The two `End` members hold spans. */
export const getGridChildConfig = (rowStart = 0, columnStart = 0, columnSpan = 0, rowSpan = 0) => ({
  gridColumnEnd: columnSpan,
  gridColumnStart: columnStart,
  gridRowEnd: rowSpan,
  gridRowStart: rowStart,
});

export const getLabelConfig = (text: string) => ({
  alignment: "start",
  font: getFontConfig(),
  position: "column",
  show: true,
  text,
  width: "",
});

export const getSectionConfig = () => ({ isCollapsed: false, rowsToDisplay: 4 });

/**
 * The empty `columns` literal says nothing of its elements, so `RuntimeSettings` replaces that
 * member's type with a list of controls.
 */
export const getTableConfig = () => ({
  allowAdd: false,
  allowFacetedFiltering: false,
  allowMultipleSelection: false,
  allowSearch: false,
  allowShowHideColumns: false,
  columns: [],
  header: { show: false },
  noRecordsFoundMessage: "",
  rows: [] as unknown[],
  showCheckColumn: false,
  showMobile: false,
  showPagination: false,
  variableHeightTable: false,
});

export const getTitleConfig = (text: string) => ({ base64Image: "", show: true, text });

/**
 * `createFormControlConfig` doesn't use these values: it starts a control with both flags false.
 */
export const getUserConfig = () => ({ showGroups: true, showUsers: false });

/**
 * The button and the drop text are separate label records, so localizing the text of one leaves
 * the other as it was.
 */
export const getUploadConfig = () => ({
  allowedFileExtensions: [] as string[],
  browseButtonBorder: getBorderConfig(),
  button: getLabelConfig(""),
  dragAndDropText: getLabelConfig(""),
  enableDragAndDrop: true,
  maxFileCount: 1,
  maxFileSize: 2,
  maxFileSizeUnit: "MB",
  presets: [] as string[],
});
