interface Props {
  modelName: string;
  /** The name, and what tells the model apart from others of that name. */
  label: string;
}

/** What a model is called in a list. Of a file's name the end stays in sight: versions differ there. */
export function ModelLabel({ modelName, label }: Props) {
  const mark = label.slice(modelName.length).match(/^ \((.*)\)$/)?.[1];
  return (
    // Read out, it is one text.
    <span role="group" className="shared-row" title={label} aria-label={label}>
      <span className="truncate">{mark ? modelName : label}</span>
      {mark && (
        <span className="flex whitespace-pre">
          {' ('}
          <span className="truncate" dir="rtl">
            <bdi>{mark}</bdi>
          </span>
          )
        </span>
      )}
    </span>
  );
}
