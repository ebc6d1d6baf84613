import type { Messages } from '#ui';
import type { DeviceSettings } from '../../device-settings';
import { MODES } from './device-card';

export type ModeChange = Partial<Pick<DeviceSettings, 'autoorderconfirm' | 'autoorderconfirmTime'>>;

const PREPARING_TIMES = [
  { label: 'ASAP', value: null, checked: true },
  ...['10', '15', '20', '25', '30', '35', '40', '50'].map(value => ({ label: `${value} mins`, value })),
  { label: '1 hour', value: '60' },
];

export async function askToSwitchOff(messages: Messages): Promise<ModeChange | undefined> {
  const sure = await messages.confirm({
    header: 'Unsubscribe Autoconfirm',
    message: 'Do you want to turn off autoconfirm for this device?',
  });
  return sure ? { autoorderconfirm: null, autoorderconfirmTime: null } : undefined;
}

export async function askForMode(messages: Messages): Promise<ModeChange | undefined> {
  const autoorderconfirm = await messages.choose({
    header: 'Auto Order Confirm',
    subHeader: 'New orders will automatically be changed as you set.',
    message: 'Save on this device',
    options: [...MODES.map(({ label, value }) => ({ label, value })), { label: 'NO AUTO CONFIRM', value: null, checked: true }],
    ok: 'Done',
  });
  if (!autoorderconfirm) return undefined;
  if (autoorderconfirm !== '2') return { autoorderconfirm };

  const autoorderconfirmTime = await messages.choose<string | null>({
    header: 'Preparing TIme',
    subHeader: 'Preparing will take about...',
    message: 'Set Preparing time',
    options: PREPARING_TIMES,
    ok: 'Done',
  });
  return autoorderconfirmTime === undefined ? undefined : { autoorderconfirm, autoorderconfirmTime };
}
