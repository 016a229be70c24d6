/*
 * Gives a markup its icon, its name and its byline, so that the lists, popovers and tool buttons
 * that use them show it alike. Icons come from one table keyed by tool, which the palettes read
 * directly and MarkupIcon reads by a markup's type. Names start from the markup's own words and
 * end at the kind from the message catalogue. The byline also reads the store, because a comment
 * draft can make a saved markup count as unsaved.
 */
import {
  BezierCurveIcon,
  ChatIcon,
  CheckIcon,
  CircleDashedIcon,
  CircleIcon,
  CloudIcon,
  CursorIcon,
  EyeIcon,
  FlowerIcon,
  HighlighterIcon,
  type Icon,
  ImageIcon,
  LassoIcon,
  LineSegmentIcon,
  LineSegmentsIcon,
  MarkerCircleIcon,
  NoteBlankIcon,
  PathIcon,
  PencilSimpleIcon,
  PentagonIcon,
  PolygonIcon,
  RectangleDashedIcon,
  RectangleIcon,
  RulerIcon,
  ScribbleIcon,
  SelectionAllIcon,
  SelectionSlashIcon,
  StampIcon,
  TextStrikethroughIcon,
  TextTIcon,
  TextTSlashIcon,
  TextUnderlineIcon,
  XSquareIcon,
} from "@phosphor-icons/react";
import type { MessageFormatter } from "#viewer/texts";
import { useIntl, useSelector } from "#viewer/ui";
import type { Markup } from "../model/markup.ts";
import type { ToolData } from "../state/drawing.ts";
import { selectWithCommentDraft } from "../state/markups.ts";
import { isToolName } from "../tools/registry.ts";

/**
 * The Record type demands an icon for each tool name, so a tool added to ToolData without one here
 * fails the type check.
 */
export const toolIcons: Record<ToolData["tool"], Icon> = {
  selection: CursorIcon,
  line: LineSegmentIcon,
  polyline: LineSegmentsIcon,
  arc: BezierCurveIcon,
  sketch: PencilSimpleIcon,
  closedSketch: LassoIcon,
  polygon: PentagonIcon,
  cloudPolygon: FlowerIcon,
  rectangle: RectangleIcon,
  cloudRectangle: CloudIcon,
  ellipse: CircleIcon,
  crossout: XSquareIcon,
  scratchout: ScribbleIcon,
  highlight: MarkerCircleIcon,
  changemark: NoteBlankIcon,
  text: TextTIcon,
  textHighlight: HighlighterIcon,
  textStrike: TextStrikethroughIcon,
  textUnderline: TextUnderlineIcon,
  redaction: TextTSlashIcon,
  redactionArea: SelectionSlashIcon,
  peekRectangle: EyeIcon,
  takeoff: RulerIcon,
  takeoffLine: RulerIcon,
  takeoffPolyline: PathIcon,
  takeoffRectangle: RectangleDashedIcon,
  takeoffPolygon: PolygonIcon,
  takeoffEllipse: CircleDashedIcon,
  takeoffCount: CheckIcon,
  raster: ImageIcon,
  rasterData: ImageIcon,
  group: SelectionAllIcon,
  stamp: StampIcon,
  comment: ChatIcon,
};

/**
 * A type that is no tool has no message to look up, so its raw name is shown instead.
 */
export const kindOf = (intl: MessageFormatter, { type }: Markup): string =>
  isToolName(type) ? intl.formatMessage(`tool.${type}`) : type;

/** Gives what a markup is called in lists: its own words if it has any, else its kind. */
export function useMarkupName(): (markup: Markup) => string {
  const intl = useIntl();
  // An empty string counts as missing here, so a markup with title "" and text "Check beam" is
  // called "Check beam".
  return (markup) => markup.title || markup.stampName || markup.text || kindOf(intl, markup);
}

export function MarkupIcon({ markup: { type } }: { markup: Markup }) {
  // A type that the registry doesn't know still gets an icon, the rectangle's.
  const Glyph = toolIcons[isToolName(type) ? type : "rectangle"];
  return <Glyph aria-hidden />;
}

/** The author, and the time or that the markup or a comment on it isn't saved. */
export function Byline({ markup }: { markup: Markup }) {
  const { author, createdTimeStamp: created } = markup;
  // A draft matches by its own id or by its root's, so an unsaved reply marks the markup at the
  // head of the thread too.
  const isUnsaved = useSelector(
    (state) =>
      markup.isDirty || selectWithCommentDraft(state).some(({ id, root }) => [id, root].includes(markup.id)),
  );
  // Without a timestamp nothing is formatted, which keeps "Invalid Date" out of the byline. The
  // empty locale list means the browser's own locale.
  const time = created && new Date(created).toLocaleString([], { dateStyle: "medium", timeStyle: "short" });
  const unsaved = useIntl().formatMessage("markups.unsaved");
  return (
    <span className="qv-ny-markup-byline">
      {author && `${author} · `}
      {isUnsaved ? <mark>{unsaved}</mark> : <bdi>{time}</bdi>}
    </span>
  );
}
