export const shopMineIcon = '/static/shop/ic-wode.png';
export const shopCoinIcon = '/static/shop/ic-coin.png';
export const shopCartIcon = '/static/shop/ic-gouwuche.png';
export const shopCartIconWhite = '/static/shop/ic-cart-w.png';

/** Ground and picture of goods without one of their own, by their place on the loaded page. */
export const shopItemColors = ['#dbeafe', '#dcfce7', '#fef3c7', '#fce7f3', '#e0e7ff', '#ffedd5'] as const;
export const shopItemSymbols = [
  '/static/shop/cat-book.png',
  '/static/learn/cat/kaoyan.png',
  '/static/shop/gift.png',
  '/static/study-group/abroad.png',
  '/static/learn/st-learn.png',
  '/static/learn/cat/scene.png',
] as const;

/** Pictures of the house's own courses, by the title that the server gives them. */
export const shopCourseCovers: ReadonlyMap<string, string> = new Map([
  ['五十音入门课', '/static/shop/courses/course-kana.png'],
  ['日语口语会话课', '/static/shop/courses/course-speaking.png'],
  ['日语听力精讲课', '/static/shop/courses/course-listening.png'],
  ['日语语法体系课', '/static/shop/courses/course-grammar.png'],
  ['N2备考冲刺课', '/static/shop/courses/course-n2.png'],
  ['考研日语精讲课', '/static/shop/courses/course-kaoyan.png'],
]);

export const serviceIcon = '/static/frontend7-icons/customer-service.png';

/** For a good that is shown by itself. */
export const giftPicture = (cover: string) => ({ cover, symbol: '/static/shop/gift.png', bg: '#d3f3e4' });
