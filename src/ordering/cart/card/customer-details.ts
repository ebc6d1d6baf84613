import { isEmailAddress } from '#records';
import type { Messages } from '#ui';
import type { Customer } from '../cart/customer';
import type { Visit } from '../cart/visit';
import { CANCELLED } from './notices';

/** Asks for one thing that is missing, and says whether the customer goes on. */
type Question = (customer: Customer, messages: Messages) => Promise<boolean>;

const asked = { buttons: ['Cancel', 'Done'], backdropDismiss: false } as const;

/** What must be asked before a payment of this type is sent, if anything. Wallets bring an e-mail address of their own. */
export function nextQuestion(customer: Customer, methodType: string, { pickup, terms }: Visit): Question | undefined {
  const byCard = methodType === 'scheme';
  if (terms.asksForContact && pickup !== 'dinein' && !(customer.name?.trim() && customer.contact?.trim())) return askForContact(byCard);
  return byCard && !isEmailAddress(customer.email?.trim() ?? '') ? askForEmail(terms.resumesWithEmail) : undefined;
}

const askForContact =
  (withEmail: boolean): Question =>
  async (customer, messages) => {
    customer.highlightCustomerDetail();
    const answer = await messages.form<string, 'Cancel' | 'Done'>({
      ...asked,
      header: 'Information Required',
      message: 'Please fill refuired information.',
      fields: {
        name: { type: 'text', placeholder: 'Name', value: customer.name },
        contact: { type: 'tel', placeholder: 'Contact number', value: customer.contact },
        ...(withEmail && { email: { type: 'email', placeholder: 'Email', value: customer.email } }),
      },
    });
    if (!answer) return cancelled(messages);

    const [name, contact, email] = ['name', 'contact', 'email'].map(field => answer.values[field]?.trim());
    if (name && contact && (email || !withEmail)) customer.name = name;
    if (contact) customer.contact = contact;
    if (email) takeEmail(customer, email);
    customer.warningCustomerDetail = !name || !contact;
    return true;
  };

const askForEmail =
  (resumes: boolean): Question =>
  async (customer, messages) => {
    messages.toast('Please fill your email address.', { duration: 2500 });
    customer.highlightEmailField();
    const answer = await messages.form<'email', 'Cancel' | 'Done'>({
      ...(resumes ? asked : { buttons: ['Done'] }),
      header: 'Receipt Send To',
      message: 'Please fill the email address for a tax invoice.',
      fields: { email: { type: 'email', placeholder: 'Email', value: customer.email } },
    });
    if (!answer) return resumes && cancelled(messages);

    takeEmail(customer, answer.values.email.trim());
    return resumes;
  };

function takeEmail(customer: Customer, email: string) {
  if (email === customer.email) return;
  customer.email = email;
  customer.emailValidation();
}

function cancelled(messages: Messages) {
  void messages.alert(CANCELLED);
  return false;
}
