import { createContext, useContext } from 'react';
import { useKitConfig } from './kitConfig';
import { CONTROL_HEIGHTS, type ControlSize } from './kitConstants';

export const InputGroupSizeContext = createContext<ControlSize | undefined>(undefined);
export const FormSizeContext = createContext<ControlSize | undefined>(undefined);

/**
 * A control's size: its own, else that of the input group, of the form, of the application. An unknown one
 * counts as "md".
 */
export function useControlSize(own?: ControlSize): ControlSize {
  const group = useContext(InputGroupSizeContext);
  const form = useContext(FormSizeContext);
  const { controlSize } = useKitConfig();
  const size = own ?? group ?? form ?? controlSize;
  return size in CONTROL_HEIGHTS ? size : 'md';
}
