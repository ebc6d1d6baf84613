export { type ChoiceAddress, setChoiceSoldout } from './choice-soldout';
