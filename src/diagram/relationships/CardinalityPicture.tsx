import { markerShape } from '@/model/notation/markerShapes';

interface CardinalityPictureProps {
  /** "ZeroOneOrMore", "OneOrMore" or "ZeroOrOne". */
  type: string;
  isIdentifying: boolean;
  isNullable: boolean;
}

/** A small line between two boxes, with the ends it would have. */
export const CardinalityPicture = ({ type, isIdentifying, isNullable }: CardinalityPictureProps) => (
  <svg
    viewBox="0 0 96 32"
    className="h-8 w-full"
    fill="none"
    stroke="currentColor"
    strokeWidth={1.5}
    aria-hidden
  >
    <path d="M 1 6 H 9 V 26 H 1 M 95 6 H 87 V 26 H 95" opacity={0.5} />
    <path d="M 26 16 H 66" strokeDasharray={isIdentifying ? undefined : '4 3'} />
    <path d={markerShape(isNullable ? '_ZeroOrOne' : '_OnlyOne', true)} transform="translate(10 4)" />
    <path d={markerShape(`_${type}`, false)} transform="translate(63 4)" />
  </svg>
);
