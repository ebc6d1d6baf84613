/*
 * Describes the panel's buttons as plain data, grouped into lists and two single entries. Each
 * entry pairs what the button shows with a function that receives an `Entries` object and starts
 * the tool. Nothing runs while the lists are built, so they can be shared constants that hold no
 * user or shop.
 */
import {
  barChart,
  calendar,
  chatbubbles,
  codeSlash,
  desktop,
  flame,
  gift,
  images,
  notifications,
  people,
  pricetags,
  receipt,
  settings,
  storefront,
  tabletLandscape,
  time,
  tv,
  wallet,
} from 'ionicons/icons';
import type { ToolName } from '#app';
import { customQueue } from '#ui';
import type { Entries } from './entries';

/** A button of the business panel. Who may press it is told by `accessTo`. */
export interface BusinessTool {
  /**
   * The key by which `accessTo` decides on the button, so it must be a `ToolName` and not merely a
   * caption.
   */
  name: ToolName;
  label: string;
  /**
   * The icon's data itself, not a registered name.
   */
  icon: string;
  color?: string;
  /**
   * Hides the label on the tile, which then serves as the button's accessible name, so it is still
   * required.
   */
  iconOnly?: boolean;
  beta?: boolean;
  /**
   * The result is `unknown` because some entries return a promise and others nothing; callers
   * should not build on it.
   */
  open(entries: Entries): unknown;
}

/**
 * Takes the address now and the entries later: `asRoot('/kds')` gives a function that calls
 * `entries.openAsRoot('/kds')` when pressed.
 */
const asRoot = (address: string) => (entries: Entries) => entries.openAsRoot(address);

export const orderManagement: BusinessTool = { name: 'orders', label: 'Order Management', icon: receipt, open: asRoot('/orderrecords') };

export const salesTools: BusinessTool[] = [
  { name: 'kitchen', label: 'Kitchen Display', icon: flame, color: 'pointorange', open: asRoot('/kds') },
  { name: 'booking', label: 'Booking', icon: calendar, color: 'primary', open: asRoot('/bookinglist') },
  { name: 'report', label: 'Sales Report', icon: barChart, color: 'success', open: asRoot('/saleresult') },
  { name: 'payout', label: 'Payout', icon: wallet, color: 'warning', open: asRoot('/orderrecords/summary?target=shop') },
];

export const businessTools: BusinessTool[] = [
  {
    name: 'shopInfo',
    label: 'Shop Info',
    icon: storefront,
    // The key is read at the press, so after a switch the address names the new current shop.
    open: entries => entries.openAsRoot(`/home/list/addshop/${entries.gv.user?.shopkey}`),
  },
  { name: 'staff', label: 'Staff', icon: people, open: asRoot('/shopmember') },
  { name: 'roster', label: 'Roster', icon: time, open: asRoot('/roster') },
  { name: 'settings', label: 'Settings', icon: settings, iconOnly: true, open: asRoot('/register') },
  {
    name: 'notifications',
    label: 'Notifications',
    icon: notifications,
    iconOnly: true,
    // Goes forward to '/myaccount?target=notiview' instead of replacing the root.
    open: entries => entries.movepage('/myaccount', 'notiview'),
  },
];

/**
 * These call methods of their own, as several ask a question or open a modal before anything else
 * happens.
 */
export const featureTools: BusinessTool[] = [
  { name: 'customerScreen', label: 'Customer Screen', icon: desktop, open: entries => entries.openSecondDisplay() },
  {
    name: 'promotions',
    label: 'Promotion Slider',
    icon: images,
    // The first argument is the screen's name for the question, the second the address opened
    // after agreement.
    open: entries => entries.openGuestScreen('Promotion Slider', '/pview'),
  },
  { name: 'pickupBoard', label: 'Pickup Board', icon: tv, open: entries => entries.openGuestScreen('Pickup Board', '/oview') },
  { name: 'customerTablet', label: 'Customer Tablet', icon: tabletLandscape, open: entries => entries.enterCustomerTable() },
  { name: 'waitlist', label: 'Waitlist', icon: customQueue, open: entries => entries.openWaitlist() },
  { name: 'sms', label: 'SMS Marketing', icon: chatbubbles, beta: true, open: entries => entries.openSMSmarketing() },
  { name: 'loyalty', label: 'Loyalty Program', icon: gift, beta: true, open: entries => entries.openLoyaltyModal() },
  { name: 'expense', label: 'Expense', icon: pricetags, beta: true, open: entries => entries.openExpenseManage() },
];

export const developerHome: BusinessTool = { name: 'developer', label: 'DEV', icon: codeSlash, open: asRoot('/servora-dev-home') };
