/**
 * Names the choices a calendar offers: its first weekday and its view.
 */
export type WeekStart = 'monday' | 'sunday';
export type CalendarView = 'date' | 'month' | 'year';
