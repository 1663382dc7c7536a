/*
 * Loads the theme, then starts the app without waiting for it.
 */
import '@/ui/theme.css';
import { bootstrap } from '@/app/bootstrap';

void bootstrap();
