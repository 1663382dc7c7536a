export interface ChartSeries {
  name: string;
  data: number[];
}

export interface ChartOptions {
  colors: string[];
  showLegend: boolean;
  formatValue: (value: number) => string;
}

/** What a chart is drawn from, once its box has a size. */
export interface Drawing {
  series: ChartSeries[];
  options: ChartOptions;
  colorOf: (at: number) => string;
  width: number;
  height: number;
}
