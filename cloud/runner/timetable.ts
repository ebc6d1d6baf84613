import type { Disk } from '../disk';
import type { Schedule } from '../functions/function';

/** Numbers the stretches between one run and the next. A daily job's are days that begin at its hour. */
export function periodOf(schedule: Schedule, now: Date): number {
  if ('everyMinutes' in schedule) return Math.floor(now.getTime() / (schedule.everyMinutes * 60_000));
  const wallClock = Date.parse(`${now.toLocaleString('sv-SE', { timeZone: schedule.timeZone }).replace(' ', 'T')}Z`);
  const [hours, minutes] = schedule.dailyAt.split(':').map(Number);
  return Math.floor((wallClock - (hours * 60 + minutes) * 60_000) / 86_400_000);
}

/** Knows when each job ran last. It is on disk, so that a run that fell into a night without power is made up for. */
export class Timetable {
  constructor(private readonly disk: Disk) {
    disk.exec('CREATE TABLE IF NOT EXISTS job (project TEXT, name TEXT, since INTEGER NOT NULL, PRIMARY KEY (project, name))');
  }

  /** True once in each period. A job that is new waits for its first time. */
  takeTurn(project: string, name: string, schedule: Schedule, now: Date): boolean {
    const last = this.disk.prepare('SELECT since FROM job WHERE project = ? AND name = ?').get([project, name]) as
      { since: number } | undefined;
    const passed = last ? periodOf(schedule, now) - periodOf(schedule, new Date(last.since)) : undefined;
    if (passed === 0) return false;
    this.disk.prepare('INSERT OR REPLACE INTO job VALUES (?, ?, ?)').run([project, name, now.getTime()]);
    return passed !== undefined && passed > 0;
  }
}
