type Point = [x: number, y: number];

/** Country shapes as a list of shared border lines, each stored as whole-number steps. */
export interface Topology {
  transform: { scale: Point; translate: Point };
  arcs: Point[][];
  objects: {
    countries: {
      geometries: (
        | { type: 'Polygon'; arcs: number[][]; properties: { name: string } }
        | { type: 'MultiPolygon'; arcs: number[][][]; properties: { name: string } }
      )[];
    };
  };
}

export interface CountryShape {
  name: string;
  /** An outline for the attribute "d" of a path. */
  path: string;
}

const RADIANS = Math.PI / 180;
const ROOT_3 = Math.sqrt(3);

/** A place on the globe to one on the map: countries keep their relative sizes (Equal Earth). */
export function projectPlace([longitude, latitude]: Point): Point {
  const t = Math.asin((ROOT_3 / 2) * Math.sin(latitude * RADIANS));
  const t2 = t * t;
  const t6 = t2 * t2 * t2;
  const stretch = 1.340264 - 0.243318 * t2 + t6 * (0.006251 + 0.034164 * t2);
  return [
    (2 * ROOT_3 * longitude * RADIANS * Math.cos(t)) / (3 * stretch),
    -t * (1.340264 - 0.081106 * t2 + t6 * (0.000893 + 0.003796 * t2)),
  ];
}

/**
 * A ring whose neighbouring points also lie side by side on the map. One that crosses the date line goes
 * on beyond the map's edge; one around the south pole is closed along the lower edge.
 */
function unrollRing(ring: Point[]): Point[] {
  let turns = 0;
  let last = ring[0]?.[0] ?? 0;
  const unrolled = ring.map(([longitude, latitude]): Point => {
    if (Math.abs(longitude - last) > 180) turns += longitude < last ? 360 : -360;
    last = longitude;
    return [longitude + turns, latitude];
  });
  const [first, end] = [unrolled[0], unrolled.at(-1)];
  if (first && end && turns !== 0) unrolled.push([end[0], -90], [first[0], -90]);

  const longitudes = unrolled.map(([longitude]) => longitude);
  const middle = (Math.min(...longitudes) + Math.max(...longitudes)) / 2;
  const shift = Math.round(middle / 360) * 360;
  return unrolled.map(([longitude, latitude]) => [longitude - shift, latitude]);
}

/** The outlines of all countries around the point 0, 0. */
export function worldShapes({ transform, arcs, objects }: Topology, scale: number): CountryShape[] {
  const lines = arcs.map((steps) => {
    let x = 0;
    let y = 0;
    return steps.map((step): Point => {
      x += step[0];
      y += step[1];
      return [
        x * transform.scale[0] + transform.translate[0],
        y * transform.scale[1] + transform.translate[1],
      ];
    });
  });
  // A negative number means the line of its complement, backwards.
  const lineOf = (arc: number) => (arc < 0 ? lines[~arc]?.toReversed() : lines[arc]) ?? [];
  const textOf = (place: Point) =>
    projectPlace(place)
      .map((part) => (part * scale).toFixed(1))
      .join(' ');
  const outline = (ring: number[]) => `M${unrollRing(ring.flatMap(lineOf)).map(textOf).join('L')}Z`;

  return objects.countries.geometries.map((country) => {
    const rings = country.type === 'Polygon' ? country.arcs : country.arcs.flat();
    return { name: country.properties.name, path: rings.map(outline).join('') };
  });
}
