/** Hundredths of a second of a time such as "01:30:00.5". */
function toHundredths(time: string): number {
  const [hours = '', minutes = '', seconds = ''] = time.split(':');
  const [whole, fraction = ''] = seconds.split('.');
  const number = (text: string): number => Number(text) || 0;
  return (
    ((number(hours) * 60 + number(minutes)) * 60 + number(whole)) * 100 + number(fraction.slice(0, 2).padEnd(2, '0'))
  );
}

/** The sum of two times, as "01:00:00.25". */
export function addTime(first: string, second: string): string {
  const sum = toHundredths(first) + toHundredths(second);
  const text = (value: number): string => String(Math.floor(value)).padStart(2, '0');
  return `${text(sum / 360000)}:${text((sum / 6000) % 60)}:${text((sum / 100) % 60)}.${text(sum % 100)}`;
}
