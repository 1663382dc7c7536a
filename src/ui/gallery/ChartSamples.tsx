/*
 * Draws the same series as a line, bar, area and donut chart, then a world map with a value for
 * each country.
 */
import { ChartBox, WorldMap } from '@/ui/kit';
import { Section } from './Section';

/**
 * Each series below holds five numbers to match these five labels.
 */
const MONTHS = ['1월', '2월', '3월', '4월', '5월'];
const SERIES = [
  { name: '엔터티', data: [12, 30, 45, 61, 80] },
  { name: '관계', data: [5, 22, 38, 70, 96] },
  { name: '도메인', data: [3, 9, 12, 20, 21] },
];
/**
 * The first entry gives no color while the others do, so both forms are shown.
 */
const COUNTRIES = [
  { name: 'South Korea', value: 42 },
  { name: 'Brazil', value: 7, color: 'emerald-500' },
  { name: 'France', value: 3, color: 'amber-500' },
];

export function ChartSamples() {
  return (
    <Section title="ChartBox, WorldMap">
      {(['line', 'bar', 'area', 'donut'] as const).map((type) => (
        <ChartBox key={type} type={type} series={SERIES} xAxis={MONTHS} height={200} donutTitle="합계" />
      ))}
      <WorldMap data={COUNTRIES} valueSuffix="개 모델" />
    </Section>
  );
}
