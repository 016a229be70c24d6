// The reporting engine's script. It runs in the caller's page, and draws into the shadow root of the elements that
// it is given.
window.pellwin = (() => {
  // Goes into the shadow root with every drawing, because the page's own style sheets don't reach
  // in there.
  const style = `
    header, form { display: flex; flex-wrap: wrap; align-items: center; gap: 8px 16px; }
    header { justify-content: space-between; margin-bottom: 8px; color: #4d5a67; }
    label { display: flex; align-items: center; gap: 8px; }
    button, select { height: 28px; padding: 0 10px; border: 1px solid #c4cdd6; border-radius: 6px; }
    button, select { background: none; color: inherit; font: inherit; }
    th button { height: auto; padding: 0; border: 0; cursor: pointer; user-select: text; }
    th[aria-sort=ascending] button::after { content: " \\2191"; }
    th[aria-sort=descending] button::after { content: " \\2193"; }
    table { width: 100%; max-width: 900px; margin-bottom: 24px; border-collapse: collapse; table-layout: fixed; }
    caption { padding: 4px 8px; font-size: 15px; font-weight: 600; text-align: left; }
    th, td { padding: 4px 8px; border-bottom: 1px solid #dee4e9; text-align: left; overflow-wrap: anywhere; }
    th { color: #4d5a67; font-weight: 500; }
    .number { text-align: right; font-variant-numeric: tabular-nums; }
    .charts { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(100%, 420px), 1fr)); gap: 0 32px; }
    .charts table { align-self: start; }
    .charts .number { text-align: left; }
    .bar { display: inline-block; height: 12px; margin-right: 8px; border-radius: 2px; background: #2550c4; print-color-adjust: exact; }
    @media (forced-colors: active) { .bar { background: CanvasText; } }
    [role=alert] { color: #bc2a22; }`;

  /** The service's address, the token and the error callback of the last sign-in. */
  let session;
  /** The request whose answer an element waits for. Earlier ones aren't drawn. */
  const awaited = new WeakMap();

  // Sets DOM properties, not attributes, hence names such as `className` and `colSpan`. Children
  // that are strings become text nodes, so markup in a report's data is shown and not interpreted.
  function create(tag, properties, ...children) {
    const element = Object.assign(document.createElement(tag), properties);
    element.append(...children);
    return element;
  }

  async function post({ url, token }, path, body) {
    const headers = { authorization: `Bearer ${token}`, "content-type": "application/json" };
    const response = await fetch(url + path, { method: "POST", headers, body: JSON.stringify(body) }).catch(
      () => {
        throw new Error("The reporting service doesn't answer.");
      },
    );
    // An answer that isn't JSON counts as an empty object, so a failure without a readable body is
    // still reported by its status.
    const answer = await response.json().catch(() => ({}));
    if (response.ok) return answer;
    throw new Error(answer.message ?? `The reporting service answered with status ${response.status}.`);
  }

  function signIn(url, { token }, done, failed) {
    // The caller's error callback expects an object with `getMessage()`, so errors are wrapped
    // once here for the sign-in and for later loads.
    const next = { url, token, fail: ({ message }) => failed({ getMessage: () => message }) };
    // The session is replaced only when the service has accepted the token, so a failed sign-in
    // leaves an earlier one in use. As `next.fail` is the second argument of `then`, an error
    // thrown by `done` isn't reported as a failed sign-in.
    post(next, "/session", {}).then(() => {
      session = next;
      done();
    }, next.fail);
  }

  /** What draws into the element of an id. */
  class Area {
    constructor(id) {
      this.element = document.getElementById(id);
      if (!this.element) throw new Error(`The page has no element ${id}.`);
    }

    setSize(width, height) {
      // Numbers are pixels, so 300 becomes "300px", while a text such as "100%" is taken as it is.
      // The height is only a minimum, so a long report can grow beyond it.
      const length = (value) => (typeof value === "number" ? `${value}px` : value);
      Object.assign(this.element.style, { width: length(width), minHeight: length(height) });
    }

    draw(...content) {
      // An element can be given a shadow root only once, so a later drawing, even by another area
      // on the same element, reuses it.
      const root = this.element.shadowRoot ?? this.element.attachShadow({ mode: "open" });
      root.replaceChildren(create("style", {}, style), ...content);
    }

    async load(path, show, done) {
      // JSON leaves out undefined properties, so an area without `values` sends the name alone.
      const request = post(session, path, { name: this.name, values: this.values });
      // Keyed by the element and not by the area, so that a newer area on the same element also
      // supersedes this request.
      awaited.set(this.element, request);
      const [outcome] = await Promise.allSettled([request]);
      // A superseded request ends silently: neither `done` nor the error callback is called.
      if (awaited.get(this.element) !== request) return;
      if (outcome.status === "fulfilled") {
        show(outcome.value);
        done?.();
      } else {
        this.draw(create("p", { role: "alert" }, outcome.reason.message));
        session.fail(outcome.reason);
      }
    }

    onUnload() {
      // With its entry gone, an answer still on its way no longer matches and isn't drawn into the
      // cleared element.
      awaited.delete(this.element);
      this.draw();
    }
  }

  const numbers = new Intl.NumberFormat(undefined, { maximumFractionDigits: 2 });
  // Only measures are formatted. With English settings a sum of 1234.567 shows as 1,234.57, while
  // an order number in a group column stays 10100, without a separator.
  const textOf = (value, { aggregation }) =>
    aggregation && typeof value === "number" ? numbers.format(value) : value;

  /** `heading` and `cell` give the content for a column's position. */
  function table({ title, columns, data }, heading, cell) {
    const classOf = (position) => ({ className: columns[position].aggregation ? "number" : "" });
    const rows = data.map((row) =>
      create(
        "tr",
        {},
        ...row.map((value, at) =>
          create("td", classOf(at), ...cell(value, at), textOf(value, columns[at]) ?? ""),
        ),
      ),
    );
    const headings = columns.map((column, at) => heading(create("th", classOf(at), column.displayName), at));
    // Stands in for the body when there are no rows, and spans the full width.
    const none = create("tr", {}, create("td", { colSpan: columns.length }, "No data"));
    return create(
      "table",
      {},
      create("caption", {}, title),
      create("thead", {}, create("tr", {}, ...headings)),
      create("tbody", {}, ...(rows.length ? rows : [none])),
    );
  }

  /** A table whose headings sort it. */
  function sortableTable(section, sortedBy, direction) {
    // `section.data` keeps the service's order, because each sorting works on a copy and passes
    // the unsorted section on to the next table.
    const collator = new Intl.Collator("en");
    const compare = (a, b) => (typeof a === "string" ? collator.compare(a, b ?? "") : a - b);
    const data = section.data.toSorted((a, b) => direction * compare(a[sortedBy], b[sortedBy]));
    const heading = (cell, position) => {
      const onclick = () => {
        // Another click on the sorted column flips its direction, and a click on a different one
        // begins with ascending.
        const sorted = sortableTable(section, position, position === sortedBy ? -direction : 1);
        element.replaceWith(sorted);
        // The clicked button went away with the old table, so its successor gets the focus.
        // Otherwise keyboard users would lose their place.
        sorted.querySelectorAll("button")[position].focus();
      };
      if (position === sortedBy) cell.ariaSort = direction > 0 ? "ascending" : "descending";
      cell.replaceChildren(create("button", { onclick }, cell.textContent));
      return cell;
    };
    const element = table({ ...section, data }, heading, () => []);
    return element;
  }

  /** A table with a bar for each number of a measure. */
  function chart(section) {
    const { columns, data } = section;
    // Starts from 0, so a column without positive numbers has a greatest of 0. No division by it
    // happens, as `bar` draws positive values only.
    const greatest = columns.map((_, at) => data.reduce((most, row) => Math.max(most, row[at]), 0));
    // The greatest value fills 60% of the cell, which leaves room for the number beside it. With a
    // greatest of 200, a value of 50 gets 15%.
    const bar = (value, at) =>
      columns[at].aggregation && value > 0
        ? [create("span", { className: "bar", style: `width: ${(60 * value) / greatest[at]}%` })]
        : [];
    return table(section, (cell) => cell, bar);
  }

  // Shows a report's sections as tables. The name and the values take effect with the next
  // `submit`, whereas switching interactivity redraws the sections already fetched, without a
  // request.
  class Viewer extends Area {
    sections = [];
    setReportName(name) {
      this.name = name;
    }
    setParameterValues(values) {
      this.values = values;
    }
    /** The title of the section to begin with. */
    setBookmark(bookmark) {
      this.bookmark = bookmark;
    }
    setUIOptions({ hasToolBar }) {
      this.hasToolBar = hasToolBar;
    }
    enableNY() {
      this.isInteractive = true;
      this.show();
    }
    disableNY() {
      this.isInteractive = false;
      this.show();
    }
    submit(done) {
      const show = (sections) => {
        Object.assign(this, { sections, time: new Date() });
        this.show();
      };
      this.load("/run", show, done);
    }
    show() {
      // Position -1 with direction 0 means unsorted: the comparisons give NaN, which sorting
      // treats as equal, so the service's order stays. A redraw therefore also drops a sorting
      // made by clicks.
      const tables = this.sections.map((section) =>
        this.isInteractive
          ? sortableTable(section, -1, 0)
          : table(
              section,
              (cell) => cell,
              () => [],
            ),
      );
      // The wrapper keeps the click event from being passed as `done`.
      const refresh = create("button", { onclick: () => this.submit() }, "Refresh");
      const toolBar = create("header", {}, `As of ${this.time?.toLocaleString()}`, refresh);
      this.draw(...(this.hasToolBar ? [toolBar] : []), ...tables);
      // Without a section of that title the index is -1, and nothing is scrolled.
      tables[this.sections.findIndex(({ title }) => title === this.bookmark)]?.scrollIntoView();
    }
  }

  class Parameter extends Area {
    /**
     * The drawn `select` elements themselves, so that `getParameterValues` reads what is chosen at
     * that moment.
     */
    choices = [];
    setReportName(name) {
      this.name = name;
    }
    /** Null for a report without parameters; "" stands for all values. */
    getParameterValues() {
      return this.choices.length
        ? Object.fromEntries(this.choices.map(({ name, value }) => [name, value]))
        : null;
    }
    submit(done) {
      const show = (parameters) => {
        this.choices = parameters.map(({ name, values }) =>
          create(
            "select",
            { name },
            new Option("All", ""),
            ...values.map((value) => new Option(value, value)),
          ),
        );
        this.draw(
          create("form", {}, ...this.choices.map((choice) => create("label", {}, choice.name, choice))),
        );
      };
      this.load("/parameters", show, done);
    }
  }

  class Dashboard extends Area {
    setDashboardName(name) {
      this.name = name;
    }
    setIsDesigner(isDesigner) {
      if (isDesigner) throw new Error("The sandbox has no dashboard designer.");
    }
    /** A dashboard has no frame of its own either way. */
    setIsStandalone() {}
    submit(done) {
      // Each section becomes a table with bars, laid out in a grid by the `charts` class.
      const show = (sections) => this.draw(create("div", { className: "charts" }, ...sections.map(chart)));
      this.load("/run", show, done);
    }
  }

  /** The sandbox has one repository and one profile, and no custom parameters. */
  class RequestOptions {
    static REPOSITORY_SERVER = "server";
    setRepositoryType() {}
    setProfile() {}
    setCustomParameters() {}
    setExternalToken(token) {
      this.token = token;
    }
  }

  // Handed to `Viewer.setUIOptions`, which reads `hasToolBar` from it. Unless it is enabled there
  // is no tool bar.
  class UIOptions {
    enableToolBar(hasToolBar) {
      this.hasToolBar = hasToolBar;
    }
  }

  // These classes appear on `window.pellwin` only after `load` with the library's name, so a page
  // must call that before it creates a viewer, a parameter form or a dashboard.
  const libraries = {
    viewer: { Viewer, viewer: { UIOptions } },
    parameter: { Parameter },
    dashboard: { Dashboard },
  };

  return {
    RequestOptions,
    load: (name) => void Object.assign(window.pellwin, libraries[name]),
    isInitialized: () => session !== undefined,
    // User and password are ignored, since the token in the options is what signs in.
    // `authenticate` differs only in taking one more ignored argument before the callbacks.
    initialize: (url, options, _user, _password, done, failed) => signIn(url, options, done, failed),
    authenticate: (url, options, _user, _password, _credentials, done, failed) =>
      signIn(url, options, done, failed),
  };
})();
