/*
 * Turns the text of a page's SVG into a live drawing inside a shadow root. The text is recolored
 * and split into the default rules and the rest, and each part has its own layout effect, so
 * either can change without the other. Once the drawing is in place, its root element goes into
 * state, and that starts the effects that scale strokes and wire hotspots.
 */
import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { sanitizeSvg, sanitizeSvgStyle } from "#base/sanitize";
import { createSheet, sharedSheet } from "#base/styles";
import type { PageRef } from "#viewer/services";
import { defaultStyleText, type PageHotspots, type PageStyles, scaleStrokes, svg } from "#viewer/store";
import { useSelector, useViewerStore } from "#viewer/ui";
import { wireHotspots } from "./hotspots.tsx";

interface SvgPageProps extends PageRef {
  text: string;
  scale: number;
  hotspots?: PageHotspots;
  style: CSSProperties;
  /** Lies below the drawing. */
  children?: ReactNode;
}

/** Pixels. */
const minimumLineThickness = 1;

const frameStyles = `:host > svg { position: absolute; inset: 0; width: 100%; height: 100%; }
[data-wyt-hotSpotRefId] { pointer-events: all; }
.qv-SvgPage-link { cursor: pointer; }`;

/** A page's drawing, sanitized, in a shadow root of its own so that the rules and ids of pages don't mix. */
export function SvgPage({ pid, index, text, scale, hotspots, style, children }: SvgPageProps) {
  const store = useViewerStore();
  const host = useRef<HTMLDivElement>(null);
  const styles = useSelector((state) => svg.select(state).stylesByPid[pid]);
  // A zoom changes only the default stylesheet, which is swapped without parsing the drawing again.
  const { drawing, rules } = useMemo(() => {
    const colored = recolorPage(text, styles);
    const rules = defaultStyleText(colored);
    // Without the rules the drawing stays the same string when only they change, so the effect
    // that parses it doesn't run.
    return { rules, drawing: rules ? colored.replace(rules, "") : colored };
  }, [text, styles]);
  const [root, setRoot] = useState<SVGSVGElement>();
  // One sheet serves for the component's whole life. It stays adopted while its content is
  // replaced.
  const [defaultStyles] = useState(() => new CSSStyleSheet());

  useLayoutEffect(() => {
    const [element, next] = [host.current, sanitizeSvg(drawing)];
    if (!element || !next) return;
    // An element takes a shadow root only once, so later drawings reuse the first.
    const shadowRoot = element.shadowRoot ?? element.attachShadow({ mode: "open" });
    const ownStyles = [...next.querySelectorAll("style")].map((style) => {
      style.remove();
      return createSheet(style.textContent);
    });
    // The order counts: among equally specific rules the later sheet wins, so the drawing's own
    // styles override the default ones.
    shadowRoot.adoptedStyleSheets = [sharedSheet(frameStyles), defaultStyles, ...ownStyles];
    shadowRoot.replaceChildren(document.createElement("slot"), next);
    setRoot(next);
  }, [drawing, defaultStyles]);

  useLayoutEffect(() => {
    // The rules were cut from SVG source, not parsed, so CDATA marks and "&gt;" must be turned
    // into plain CSS first. Missing rules empty the sheet.
    const text = (rules ?? "").replace(/<!\[CDATA\[|\]\]>/g, "").replaceAll("&gt;", ">");
    defaultStyles.replaceSync(sanitizeSvgStyle(text));
  }, [rules, defaultStyles]);

  useLayoutEffect(() => {
    if (root) store.dispatch(scaleStrokes({ pid, index, scale, minimumLineThickness }));
  }, [store, pid, index, scale, root]);

  useEffect(
    () => root && hotspots && wireHotspots(root, hotspots, { pid, index }, store),
    [root, hotspots, pid, index, store],
  );

  return (
    <div
      ref={host}
      className="qv-SvgPage"
      data-has-hotspots={Boolean(hotspots?.hotspots.length)}
      style={style}
    >
      {children}
    </div>
  );
}

/** Only a page with a background rule takes a color. */
export function recolorPage(text: string, { backgroundColor, contrast }: PageStyles = {}): string {
  const backgroundRule = /(\.bf\d+-default\{fill: )rgba?\([^)]*\)/;
  if (!backgroundColor || !backgroundRule.test(text)) return text;
  // A function as the replacement keeps a "$" in the color from being read as a pattern.
  const colored = text.replace(backgroundRule, (_, start: string) => start + backgroundColor);
  // Only this exact spelling is swapped, and only one way: on the dark background black turns
  // white, while what was white stays white.
  const [black, white] = ["rgb(0,0,0)", "rgb(255,255,255)"];
  if (contrast && backgroundColor === "#010101") return colored.replaceAll(black, white);
  return contrast && backgroundColor === "#fefefe" ? colored.replaceAll(white, black) : colored;
}
