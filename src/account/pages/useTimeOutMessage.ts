import { useEffect, useState } from 'react';

/** A message that goes away by itself. A new one stays for the whole time. */
export function useTimeOutMessage(delayMs = 3000): [string, (message: string) => void] {
  const [message, setMessage] = useState('');
  useEffect(() => {
    if (!message) return;
    const timer = setTimeout(() => setMessage(''), delayMs);
    return () => clearTimeout(timer);
  }, [message, delayMs]);
  return [message, setMessage];
}
