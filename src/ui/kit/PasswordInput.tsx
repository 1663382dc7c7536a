import { Eye, EyeOff } from 'lucide-react';
import { useState } from 'react';
import { Input, type InputProps } from './Input';

export interface PasswordInputProps extends Omit<InputProps, 'type' | 'suffix'> {
  onVisibleChange?: (isVisible: boolean) => void;
}

/** A password field whose text can be made visible. */
export function PasswordInput({ onVisibleChange, ...rest }: PasswordInputProps) {
  const [isVisible, setIsVisible] = useState(false);
  const Mark = isVisible ? Eye : EyeOff;
  const toggle = () => {
    setIsVisible(!isVisible);
    onVisibleChange?.(!isVisible);
  };
  return (
    <Input
      {...rest}
      type={isVisible ? 'text' : 'password'}
      suffix={
        <button
          type="button"
          className="flex text-xl"
          aria-label={isVisible ? '비밀번호 숨기기' : '비밀번호 표시'}
          // The field keeps the focus, and with it the place in the text.
          onMouseDown={(event) => event.preventDefault()}
          onClick={toggle}
        >
          <Mark className="size-5" aria-hidden />
        </button>
      }
    />
  );
}
