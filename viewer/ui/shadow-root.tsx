/*
 * Attaches a shadow root to a host element and renders the viewer into it through a portal. The
 * first render yields only the empty host; an effect then attaches the root and puts it in state,
 * and the second render mounts the children. They get root and host from the context, which passes
 * through portals. The provider also reports the host's measured rectangle to the store.
 */
import {
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useInsertionEffect,
  useRef,
  useState,
} from "react";
import { createPortal } from "react-dom";
import { ignoreComposingKeys } from "#base/keys";
import { paletteRule } from "#base/palette";
import { adoptSheet, createSheet } from "#base/styles";
import { app, setContainerRect } from "#viewer/store";
import { useDispatch, useIntl, useSelector } from "./context.ts";
import { useElementRect } from "./element-rect.ts";
import uiStyles from "./ui.css?inline";

/**
 * The palette comes first, so a rule of equal specificity in the style file wins over it.
 */
const ownStyles = paletteRule(":host") + uiStyles;

interface ShadowRootValue {
  shadowRoot: ShadowRoot | null;
  shadowHost: HTMLElement | null;
}

const ShadowRootContext = createContext<ShadowRootValue | null>(null);

/**
 * A missing provider throws, whereas a null `shadowRoot` only means that none is attached yet.
 */
export function useShadowRoot(): ShadowRootValue {
  const value = useContext(ShadowRootContext);
  if (!value) throw new Error("useShadowRoot must be used within a ShadowRootProvider");
  return value;
}

const hostStyles = {
  inPlace: { height: "100%", position: "relative" },
  /** Below the dialogs and messages of the host page, whose layers commonly start at 1,000 or more. */
  maximized: { position: "fixed", inset: 0, zIndex: 999 },
} as const;

/** Renders its children in a shadow root, so that the styles of the viewer and of its page stay apart. */
export function ShadowRootProvider({ children }: { children: ReactNode }) {
  const dispatch = useDispatch();
  const host = useRef<HTMLDivElement>(null);
  // State and not a ref, because attaching the root has to cause the render that mounts the
  // children.
  const [value, setValue] = useState<ShadowRootValue>({ shadowRoot: null, shadowHost: null });
  const isMaximized = useSelector((state) => app.select(state).maximized);
  const rect = useElementRect(host);
  const { locale, direction } = useIntl();
  useEffect(() => dispatch(setContainerRect({ rect })), [dispatch, rect]);
  useEffect(() => {
    const shadowHost = host.current;
    if (shadowHost) ignoreComposingKeys(shadowHost);
    // An existing root is used again: effects can run twice on one element, as in Strict Mode, and
    // a second `attachShadow` would throw.
    const shadowRoot = shadowHost?.shadowRoot ?? shadowHost?.attachShadow({ mode: "open" }) ?? null;
    setValue({ shadowRoot, shadowHost });
  }, []);
  return (
    <div
      ref={host}
      data-testid="shadow-host"
      lang={locale}
      dir={direction}
      style={isMaximized ? hostStyles.maximized : hostStyles.inPlace}
    >
      <ShadowRootContext value={value}>
        {value.shadowRoot &&
          createPortal(
            <>
              <Stylesheet css={ownStyles} />
              {children}
            </>,
            value.shadowRoot,
          )}
      </ShadowRootContext>
    </div>
  );
}

/** Adds rules to the viewer's shadow root. */
export function Stylesheet({ css }: { css: string }) {
  const { shadowRoot } = useShadowRoot();
  // Insertion effects run before layout effects, so components that measure themselves find the
  // rules in place. What `adoptSheet` returns serves as the cleanup when the root or the CSS
  // changes.
  useInsertionEffect(
    () => (shadowRoot ? adoptSheet(shadowRoot, createSheet(css)) : undefined),
    [shadowRoot, css],
  );
  return null;
}
