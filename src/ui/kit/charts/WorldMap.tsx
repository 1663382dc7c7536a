/*
 * Draws a world map and colours the countries that have a row of data, with their value as a hint.
 * The shapes are fetched once after mounting, then projected and matched to the data by name.
 */
import { useEffect, useMemo, useState } from 'react';
import { classNames } from '@/ui/kit/classNames';
import { useKitConfig } from '@/ui/kit/kitConfig';
import { themeColors } from '@/ui/kit/useThemeColors';
import { type Topology, worldShapes } from './worldShapes';

export interface WorldMapProps {
  /** Countries by their English names. */
  data?: { name: string; value: number | string; color?: string }[];
  height?: number;
  /** Pixels for each radian at the equator. */
  scale?: number;
  valuePrefix?: string;
  valueSuffix?: string;
  className?: string;
}

/**
 * Units of the view box, which puts 0, 0 in the middle because the outlines are laid out around
 * that point.
 */
const WIDTH = 800;

/**
 * Resolved against this module's own address, so the request does not depend on the page's path.
 */
const loadCountries = async (): Promise<Topology> =>
  (await fetch(new URL('./countries.topojson', import.meta.url))).json();

/** The countries of the world, those with data in colour. */
export function WorldMap({
  data = [],
  height = 380,
  scale = 145,
  valuePrefix = '',
  valueSuffix = '',
  className,
}: WorldMapProps) {
  const config = useKitConfig();
  const [countries, setCountries] = useState<Topology>();
  useEffect(() => {
    // Without its shapes the map stays empty; the page around it goes on.
    loadCountries().then(setCountries, () => {});
  }, []);
  // Projecting every border point is the costly part, so it is repeated only for a new scale or
  // newly loaded shapes, not when the data changes.
  const shapes = useMemo(() => (countries ? worldShapes(countries, scale) : []), [countries, scale]);

  return (
    <svg
      viewBox={`${-WIDTH / 2} ${-height / 2} ${WIDTH} ${height}`}
      height={height}
      className={classNames('world-map', className)}
      role="img"
      aria-label="세계 지도"
    >
      {shapes.map(({ name, path }) => {
        // Names must match exactly, and the first row wins when a name comes twice. A row whose
        // name fits no shape is not drawn.
        const row = data.find((country) => country.name === name);
        return (
          <path
            key={name}
            d={path}
            className={row && 'text-(--theme) hover:text-(--theme-darker)'}
            style={row && themeColors(row.color, config)}
          >
            {row && <title>{`${name} - ${valuePrefix}${row.value}${valueSuffix}`}</title>}
          </path>
        );
      })}
    </svg>
  );
}
