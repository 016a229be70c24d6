export interface Point {
  x: number;
  y: number;
}

/** A 2D affine matrix: a point (x, y) maps to (a·x + c·y + e, b·x + d·y + f). */
export interface Matrix {
  a: number;
  b: number;
  c: number;
  d: number;
  e: number;
  f: number;
}

export const identity: Matrix = { a: 1, b: 0, c: 0, d: 1, e: 0, f: 0 };

export const translation = (x: number, y: number): Matrix => ({ ...identity, e: x, f: y });

export const scaling = (x: number, y = x): Matrix => ({ ...identity, a: x, d: y });

/** Turns the x axis toward the y axis: clockwise where y grows downward. Quarter turns are exact. */
export function rotation(degrees: number): Matrix {
  const exact = (value: number) => (degrees % 90 === 0 ? Math.round(value) + 0 : value);
  const cos = exact(Math.cos((degrees * Math.PI) / 180));
  const sin = exact(Math.sin((degrees * Math.PI) / 180));
  return { a: cos, b: sin, c: 0 - sin, d: cos, e: 0, f: 0 };
}

/** The product of the matrices. The last one applies first. */
export function compose(...matrices: Matrix[]): Matrix {
  return matrices.reduce(
    (m, n) => ({
      a: m.a * n.a + m.c * n.b,
      b: m.b * n.a + m.d * n.b,
      c: m.a * n.c + m.c * n.d,
      d: m.b * n.c + m.d * n.d,
      e: m.a * n.e + m.c * n.f + m.e,
      f: m.b * n.e + m.d * n.f + m.f,
    }),
    identity,
  );
}

export function invert({ a, b, c, d, e, f }: Matrix): Matrix {
  const determinant = a * d - b * c;
  return {
    a: d / determinant,
    b: -b / determinant,
    c: -c / determinant,
    d: a / determinant,
    e: (c * f - d * e) / determinant,
    f: (b * e - a * f) / determinant,
  };
}

export const applyToPoint = ({ a, b, c, d, e, f }: Matrix, { x, y }: Point): Point => ({
  x: a * x + c * y + e,
  y: b * x + d * y + f,
});

/** The value of an SVG or CSS `transform`. */
export const toTransform = ({ a, b, c, d, e, f }: Matrix): string =>
  `matrix(${[a, b, c, d, e, f].join(",")})`;
