interface Props {
  name: string;
  isMarked?: boolean;
}

/** A name that must not be missing, with a mark when the user has written it. */
export const RowName = ({ name, isMarked }: Props) => (
  <>
    {name.trim() ? name : <span className="missing-text">(미입력)</span>}
    {isMarked && <span title="수동 편집됨"> *</span>}
  </>
);
