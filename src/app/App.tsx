/*
 * Puts startup, the signed-in services and the views side by side within one theme frame.
 */
import { SignedInServices } from './SignedInServices';
import { AppInitializer } from './startup/AppInitializer';
import { ThemeFrame } from './ThemeFrame';
import { Views } from './Views';

export function App() {
  return (
    <ThemeFrame>
      <AppInitializer />
      <SignedInServices />
      <Views />
    </ThemeFrame>
  );
}
