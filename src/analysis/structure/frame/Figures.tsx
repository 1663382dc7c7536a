import './frame.css';

/** What came of an analysis, in a few figures: labels with their values. */
export const Figures = ({ figures }: { figures: Record<string, string> }) => (
  <dl className="analysis-figures">
    {Object.entries(figures).map(([label, value]) => (
      <div key={label}>
        <dt>{label}</dt>
        <dd>{value}</dd>
      </div>
    ))}
  </dl>
);
