import { Activity } from 'lucide-react';
import { useState } from 'react';
import { isRumEnabled, setRumEnabled } from '@/account/telemetry/rumClient';
import { HeaderButton } from './HeaderButton';

/** Measures requests and errors while it is on. It is off at each start. */
export function TraceToggle() {
  const [isOn, setIsOn] = useState(isRumEnabled);
  return (
    <HeaderButton
      icon={Activity}
      label={isOn ? 'Sorvel 트레이스 끄기' : 'Sorvel 트레이스 켜기'}
      className={isOn ? 'text-green-600 dark:text-green-400' : 'text-gray-400'}
      onClick={() => setIsOn(setRumEnabled(!isOn))}
    />
  );
}
