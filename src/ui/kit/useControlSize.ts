import { createContext, useContext } from 'react';
import { useKitConfig } from './kitConfig';
import type { ControlSize } from './kitConstants';

export const InputGroupSizeContext = createContext<ControlSize | undefined>(undefined);
export const FormSizeContext = createContext<ControlSize | undefined>(undefined);

/** A control's size: its own, else that of the input group, of the form, of the application. */
export function useControlSize(own?: ControlSize): ControlSize {
  const group = useContext(InputGroupSizeContext);
  const form = useContext(FormSizeContext);
  const { controlSize } = useKitConfig();
  return own ?? group ?? form ?? controlSize;
}
