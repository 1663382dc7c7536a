/*
 * Draws a row of colour buttons and, on request, the browser's colour input, and reports the
 * picked colour as a string. The parent owns the selection.
 */
import { isTransparent } from '@/model/notation/memoStyles';
import { classNames } from '@/ui/kit';

interface SwatchesProps {
  colors: string[];
  /**
   * Compared with the offered colours as an exact string, so the same colour in another notation
   * or letter case isn't marked.
   */
  current: string;
  /** Lets the user mix a colour of his own. */
  hasCustom?: boolean;
  onChange: (color: string) => void;
}

/** Colours to pick from. */
export function Swatches({ colors, current, hasCustom = false, onChange }: SwatchesProps) {
  // A colour input can't show transparency, so it starts from white when the current colour is
  // transparent.
  return (
    <div className="swatches">
      {colors.map((color) => (
        <button
          key={color}
          type="button"
          title={isTransparent(color) ? '투명' : color}
          className={classNames(
            'swatch',
            current === color && 'is-current',
            isTransparent(color) && 'is-hatched',
          )}
          style={{ backgroundColor: color }}
          onClick={() => onChange(color)}
        />
      ))}
      {hasCustom && (
        <input
          type="color"
          className="swatch"
          title="커스텀"
          aria-label="커스텀"
          value={isTransparent(current) ? '#ffffff' : current}
          onChange={(event) => onChange(event.currentTarget.value)}
        />
      )}
    </div>
  );
}
