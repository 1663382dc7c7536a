/** A logical name above its physical one. */
export const TwoLines = ({ top, bottom }: { top: string; bottom: string }) => (
  <div className="result-two-lines" title={`${top || '-'} / ${bottom || '-'}`}>
    <div>{top || '-'}</div>
    <div>{bottom || '-'}</div>
  </div>
);
