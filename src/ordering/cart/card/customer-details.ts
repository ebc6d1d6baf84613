import { isEmailAddress } from '#records';
import type { Messages } from '#ui';
import type { CardCheckout } from '../checkout/card-checkout';
import type { CardTerms } from './card-terms';
import { CANCELLED } from './notices';

/** Asks for one thing that is missing, and says whether the customer goes on. */
type Question = (cart: CardCheckout, messages: Messages) => Promise<boolean>;

const asked = { buttons: ['Cancel', 'Done'], backdropDismiss: false } as const;

/** What must be asked before a payment of this type is sent, if anything. Wallets bring an e-mail address of their own. */
export function nextQuestion(cart: CardCheckout, methodType: string, terms: CardTerms): Question | undefined {
  const byCard = methodType === 'scheme';
  if (terms.asksForContact && cart.pickup !== 'dinein' && !(cart.name?.trim() && cart.contact?.trim())) return askForContact(byCard);
  return byCard && !isEmailAddress(cart.email?.trim() ?? '') ? askForEmail(terms.resumesWithEmail) : undefined;
}

const askForContact =
  (withEmail: boolean): Question =>
  async (cart, messages) => {
    cart.highlightCustomerDetail();
    const answer = await messages.form<string, 'Cancel' | 'Done'>({
      ...asked,
      header: 'Information Required',
      message: 'Please fill refuired information.',
      fields: {
        name: { type: 'text', placeholder: 'Name', value: cart.name },
        contact: { type: 'tel', placeholder: 'Contact number', value: cart.contact },
        ...(withEmail && { email: { type: 'email', placeholder: 'Email', value: cart.email } }),
      },
    });
    if (!answer) return cancelled(messages);

    const [name, contact, email] = ['name', 'contact', 'email'].map(field => answer.values[field]?.trim());
    if (name && contact && (email || !withEmail)) cart.name = name;
    if (contact) cart.contact = contact;
    if (email) takeEmail(cart, email);
    cart.warningCustomerDetail = !name || !contact;
    return true;
  };

const askForEmail =
  (resumes: boolean): Question =>
  async (cart, messages) => {
    messages.toast('Please fill your email address.', { duration: 2500 });
    cart.highlightEmailField();
    const answer = await messages.form<'email', 'Cancel' | 'Done'>({
      ...(resumes ? asked : { buttons: ['Done'] }),
      header: 'Receipt Send To',
      message: 'Please fill the email address for a tax invoice.',
      fields: { email: { type: 'email', placeholder: 'Email', value: cart.email } },
    });
    if (!answer) return resumes && cancelled(messages);

    takeEmail(cart, answer.values.email.trim());
    return resumes;
  };

function takeEmail(cart: CardCheckout, email: string) {
  if (email === cart.email) return;
  cart.email = email;
  cart.emailValidation();
}

function cancelled(messages: Messages) {
  void messages.alert(CANCELLED);
  return false;
}
