import { SavedText } from './SavedText';

/** What an object is for. It takes the room that its panel leaves. */
export const Description = ({
  value = '',
  onType,
}: {
  value?: string;
  onType: (text: string, visit: string) => void;
}) => (
  <SavedText
    textArea
    className="inspector-description"
    aria-label="설명"
    placeholder="설명 내용을 입력하세요."
    value={value}
    onType={onType}
  />
);
