import type { PosType } from '#records';
import type { ToolsMenu } from '../orderrecords/tools/tools-menu';

/** A tool's key is the name of its operation. */
export type BoardTool = keyof ToolsMenu['operations'];

export interface ToolRow {
  key: BoardTool;
  label: string;
  icon: string;
  help?: string;
  /** Its key in the shop's `favTools`, if it can be starred. */
  star?: string;
  /** Where its switch stands, if it has one. */
  isOn?: boolean;
  disabled?: boolean;
}

/** How the board stands when the menu opens. */
export class ToolSettings {
  POSTYPE: PosType | false = false;
  shownext = false;
  showcashdrawer = false;
  splitview = false;
  showSplitview = false;
  awakemode = false;
  hallMode = false;
  showOngoingorder = false;
  setTableorderPassword = false;
  autoorderconfirm = false;
  viewbillmode = false;
}

export function toolRows(now: ToolSettings, isDeveloper: boolean): ToolRow[] {
  const rows: (ToolRow | false)[] = [
    { key: 'search', label: 'Search/History', icon: 'search' },
    { key: 'prev', label: 'Prev Day', icon: 'chevron-back' },
    now.shownext && { key: 'next', label: 'Next Day', icon: 'chevron-forward' },
    { key: 'calendar', label: 'Specific Day', icon: 'today' },
    { key: 'refresh', label: 'Refresh Screen', icon: 'custom-refresh', star: 'refresh' },
    {
      key: 'splitview',
      label: now.splitview ? 'Split View' : 'Mobile View',
      icon: now.splitview ? 'tablet-landscape' : 'phone-portrait',
      star: 'splitview',
      disabled: !now.showSplitview,
    },
    now.showcashdrawer && { key: 'opendrawer', label: 'Open Cashdrawer', icon: 'file-tray', star: 'opendrawer' },
    { key: 'surcharge', label: 'Set Surcharges', icon: 'cash', star: 'setSurcharge' },
    { key: now.POSTYPE === 'table' ? 'gridEditmode' : 'maxtable', label: 'Table Setting', icon: 'restaurant' },
    { key: 'shortno', label: 'Short Order No', icon: 'ticket' },
    { key: 'booking', label: 'Booking', icon: 'calendar', star: 'booking' },
    { key: 'waitlist', label: 'Waitlist Manage', icon: 'people', star: 'waitlist' },
    isDeveloper && { key: 'roster', label: 'Roster', help: '(dev)', icon: 'clipboard' },
    { key: 'preparing_time', label: 'Preparing Time', help: 'for customers', icon: 'hourglass' },
    { key: 'hallMode', label: 'Hall Screen', icon: 'tv', isOn: now.hallMode },
    { key: 'awakemode', label: 'Awake Screen', icon: 'sunny', isOn: now.awakemode },
    { key: 'filter', label: 'Filter Order', help: 'Save to device', icon: 'funnel', isOn: now.showOngoingorder },
    { key: 'autoorderconfirm', label: 'Auto Confirm', icon: 'flash', star: 'autoorderconfirm', isOn: now.autoorderconfirm },
    { key: 'tblorderpwd', label: 'Order Code', help: 'for Table Order', icon: 'keypad', isOn: now.setTableorderPassword },
    { key: 'viewbillmode', label: 'Customer Screen', icon: 'desktop', isOn: now.viewbillmode },
  ];
  return rows.filter(row => !!row);
}

const MOST_FAVOURITES = 5;

/** What a tap on a tool's star makes of it. The limit holds only for a tool that has had a star before. */
export function starred(favTools: Partial<Record<string, boolean>>, key: string): boolean {
  if (favTools[key] == null) return true;
  return !favTools[key] && Object.values(favTools).filter(Boolean).length < MOST_FAVOURITES;
}
