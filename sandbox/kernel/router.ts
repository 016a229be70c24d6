import type { Route } from "./service.ts";

export interface Match {
  route: Route;
  params: Record<string, string>;
}

/** A node of the path trie. Parameter names are stored with the routes, since each may choose its own. */
interface TrieNode {
  literals: Map<string, TrieNode>;
  named?: TrieNode;
  routes: Map<string, Route>;
}

export class Router {
  readonly #root = place();

  constructor(routes: Iterable<Route>) {
    for (const route of routes) {
      let at = this.#root;
      for (const segment of segments(route.path)) at = child(at, segment);
      if (at.routes.has(route.method)) throw new Error(`Two routes answer ${route.method} ${route.path}`);
      at.routes.set(route.method, route);
    }
  }

  /** The route for a request, or the methods that its path does have. */
  find(method: string, path: string): Match | { allowed: string[] } {
    const found = segments(path).map(decodeURIComponent);
    const allowed = new Set<string>();
    for (const { routes } of places(this.#root, found, 0)) {
      const route = routes.get(method) ?? (method === "HEAD" ? routes.get("GET") : undefined);
      if (route) return { route, params: params(route, found) };
      for (const other of routes.keys()) allowed.add(other);
    }
    return { allowed: [...allowed] };
  }
}

function place(): TrieNode {
  return { literals: new Map(), routes: new Map() };
}

function segments(path: string): string[] {
  return path.replace(/^\/|\/$/g, "").split("/");
}

function child(at: TrieNode, segment: string): TrieNode {
  if (segment.startsWith(":")) {
    at.named ??= place();
    return at.named;
  }
  const next = at.literals.get(segment) ?? place();
  at.literals.set(segment, next);
  return next;
}

/** All nodes that match a path, the most literal first. */
function* places(at: TrieNode, path: string[], depth: number): Generator<TrieNode> {
  const segment = path[depth];
  if (segment === undefined) {
    yield at;
    return;
  }
  const literal = at.literals.get(segment);
  if (literal) yield* places(literal, path, depth + 1);
  if (at.named && segment) yield* places(at.named, path, depth + 1);
}

function params(route: Route, path: string[]): Record<string, string> {
  const named: Record<string, string> = {};
  segments(route.path).forEach((segment, index) => {
    if (segment.startsWith(":")) named[segment.slice(1)] = path[index] ?? "";
  });
  return named;
}
