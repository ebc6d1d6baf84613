/**
 * Holds the texts of the loyalty guide, with one entry each for gift cards, vouchers and reward
 * points. All entries have the same fields, while the lists in `answer` and `features` may differ
 * in length: gift cards have five features and the other two have four. `value` identifies an
 * entry, and LoyaltyGuidePage starts with 'giftcard', so renaming that value means changing the
 * page's default as well. The type is inferred and `value` is a plain string there, so the
 * compiler does not notice a value that matches no entry. The texts describe how the services
 * behave and need to change along with them.
 */
export const guides = [
  {
    value: 'giftcard',
    name: 'Gift Card',
    picture: 'assets/icon/ico_gift.svg',
    question: 'What is Servora GiftCard?',
    answer: [
      'Servora gift cards are one of our main loyalty services, issued to customers online and offline.',
      'There are two kinds: physical cards, and e-gift cards that are sent by email.',
      'Give them to your customers on special occasions, free or for a price. Customers can also buy them as gifts.',
    ],
    start:
      'Order your physical cards from the Servora team. A card that you have received is not issued yet: activate it before you hand it to a customer. Until then, keep it where no customer can see its barcode: a photo of that can spend the card once it is activated.',
    features: [
      'Each payment takes its amount from the card.',
      'What is left can be used again while the card is valid.',
      'The name and contact of its owner can be registered.',
      'A card that is used up can be topped up while it is valid.',
      'It pays in the shop and online. Online payment is in preparation.',
    ],
  },
  {
    value: 'voucher',
    name: 'Voucher',
    picture: 'assets/icon/ico_voucher.svg',
    question: 'What is Servora Voucher?',
    answer: [
      'Vouchers are easy to issue and easy to give: they print at once, ready to hand to the customer.',
      'Their expiry can be short or long, as suits the kind of voucher.',
      'Issue one on the spot to thank or reward a customer.',
    ],
    start: 'Set an amount and an expiry date, and the voucher is issued at once.',
    features: [
      'Issued instantly.',
      'A minimum purchase amount can be set.',
      'A percentage or a fixed amount off.',
      'Every voucher is used once and is void afterwards, even when part of its value is left.',
    ],
  },
  {
    value: 'reward',
    name: 'Rewards',
    picture: 'assets/icon/ico_reward.svg',
    question: 'What is Servora Reward Points?',
    answer: [
      'Servora reward points are the part of the loyalty program that keeps customers engaged and satisfied.',
      'Customers earn points with their purchases, and redeem them for the benefits that your store offers.',
    ],
    start:
      'First create a shop group in the loyalty program menu. Then register the customer tablet with it, to deal with customers directly. After a payment at the counter, points are added for the customer automatically.',
    features: [
      'Points are earned on every purchase.',
      'When a payment is refunded, its points are looked up and taken back automatically.',
      'Fully joined to the payments in your shop.',
      'Customers follow their points on the customer tablet.',
    ],
  },
];
