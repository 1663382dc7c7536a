/*
 * Shows calendars, date pickers and time inputs. The calendars get fixed dates in August 2026, so
 * the month they open on doesn't depend on the current day. Nothing is kept in state here, and no
 * change handlers are passed.
 */
import { Calendar, DatePicker, RangeCalendar, TimeInput } from '@/ui/kit';
import { Row, Section } from './Section';

/**
 * Months count from 0 in the Date constructor, so 7 is August: day(14) is 14 August 2026, midnight
 * local time. Each call makes a new Date, so no two samples share one object.
 */
const day = (date: number) => new Date(2026, 7, date);

export function DateSamples() {
  return (
    <Section title="Calendar, DatePicker, TimeInput">
      <Row>
        <Calendar defaultMonth={day(1)} value={day(14)} minDate={day(3)} />
        <RangeCalendar defaultMonth={day(1)} value={[day(5), day(13)]} firstDayOfWeek="sunday" />
      </Row>
      <Row>
        <Calendar defaultMonth={day(1)} value={day(14)} defaultView="month" />
        <Calendar defaultMonth={day(1)} value={day(14)} defaultView="year" />
      </Row>
      <div className="grid grid-cols-2 gap-2">
        <DatePicker aria-label="기준일" placeholder="기준일" inputtable />
        <DatePicker aria-label="시작일" defaultValue={day(14)} />
        <DatePicker.DatePickerRange
          aria-label="기간"
          defaultValue={[day(5), day(13)]}
          dateViewCount={2}
          defaultMonth={day(1)}
        />
        <DatePicker.DateTimepicker
          aria-label="일시"
          inputFormat="YYYY-MM-DD A hh:mm"
          defaultValue={new Date(2026, 7, 14, 15, 30)}
        />
      </div>
      <Row>
        <TimeInput defaultValue={new Date(2026, 7, 14, 15, 30)} />
        <TimeInput format="12" showSeconds />
        <TimeInput.TimeInputRange />
      </Row>
    </Section>
  );
}
