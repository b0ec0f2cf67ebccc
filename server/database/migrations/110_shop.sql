-- Goods come from content/shop. One whose file has gone stays, unlisted, for the orders that name it.
CREATE TABLE shop_item (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL UNIQUE,
  listed INTEGER NOT NULL DEFAULT 1,
  category TEXT NOT NULL,
  item_type TEXT NOT NULL,
  price_fen INTEGER NOT NULL,
  original_price_fen INTEGER NOT NULL,
  points INTEGER NOT NULL,
  is_vip_only INTEGER NOT NULL,
  is_exchangeable INTEGER NOT NULL,
  stock INTEGER NOT NULL CHECK (stock >= 0),
  sold INTEGER NOT NULL DEFAULT 0,
  listed_on TEXT NOT NULL,
  title TEXT NOT NULL,
  cover_image TEXT NOT NULL,
  -- JSON list.
  badge_tags TEXT NOT NULL,
  -- Title and description without mark-up, in lower case.
  words TEXT NOT NULL,
  description TEXT NOT NULL,
  -- JSON: what a virtual good hands over.
  gives TEXT
) STRICT;
CREATE INDEX shop_item_for_points ON shop_item (id) WHERE listed AND is_exchangeable;

CREATE TABLE shop_display (is_open INTEGER NOT NULL) STRICT;
INSERT INTO shop_display VALUES (1);

CREATE TABLE shop_favorite (
  id INTEGER PRIMARY KEY,
  target_id INTEGER NOT NULL REFERENCES shop_item (id),
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  UNIQUE (target_id, user_id)
) STRICT;
CREATE INDEX shop_favorite_of_user ON shop_favorite (user_id, id);

CREATE TABLE shop_cart_line (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL REFERENCES shop_item (id),
  qty INTEGER NOT NULL,
  selected INTEGER NOT NULL DEFAULT 1,
  UNIQUE (user_id, item_id)
) STRICT;

CREATE TABLE shop_address (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  name TEXT NOT NULL,
  phone TEXT NOT NULL,
  region TEXT NOT NULL,
  detail TEXT NOT NULL,
  is_default INTEGER NOT NULL
) STRICT;
CREATE INDEX shop_address_of_user ON shop_address (user_id, id);

-- One piece of one good. Title, points and address are those of the purchase, whatever becomes of the good or the saved address.
CREATE TABLE shop_order (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL REFERENCES shop_item (id),
  status TEXT NOT NULL,
  title TEXT NOT NULL,
  item_type TEXT NOT NULL,
  points INTEGER NOT NULL,
  -- The frame that it granted, for a refund to take back.
  frame TEXT,
  consignee TEXT NOT NULL DEFAULT '',
  mobile TEXT NOT NULL DEFAULT '',
  address TEXT NOT NULL DEFAULT '',
  ship_company TEXT,
  tracking_no TEXT,
  reminders INTEGER NOT NULL DEFAULT 0,
  reminded_on TEXT NOT NULL DEFAULT '',
  hidden INTEGER NOT NULL DEFAULT 0,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX shop_order_of_user ON shop_order (user_id, id);

CREATE TABLE shop_order_trace (
  id INTEGER PRIMARY KEY,
  order_id INTEGER NOT NULL REFERENCES shop_order (id) ON DELETE CASCADE,
  station TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX shop_order_trace_of_order ON shop_order_trace (order_id, id);

-- A code, and once somebody has entered it their coupon.
CREATE TABLE shop_coupon (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  code_hash BLOB NOT NULL UNIQUE,
  type TEXT NOT NULL,
  amount INTEGER NOT NULL,
  threshold INTEGER NOT NULL,
  days INTEGER NOT NULL,
  -- The order that bought the code. Its buyer may have given it away.
  order_id INTEGER REFERENCES shop_order (id) ON DELETE SET NULL,
  user_id INTEGER REFERENCES user (id) ON DELETE CASCADE,
  expires_at INTEGER
) STRICT;
CREATE INDEX shop_coupon_of_user ON shop_coupon (user_id, id);
CREATE INDEX shop_coupon_of_order ON shop_coupon (order_id);

CREATE TABLE shop_review (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  order_id INTEGER NOT NULL UNIQUE REFERENCES shop_order (id) ON DELETE CASCADE,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  item_id INTEGER NOT NULL REFERENCES shop_item (id),
  rating INTEGER NOT NULL,
  content TEXT NOT NULL,
  -- JSON list of paths.
  images TEXT NOT NULL,
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX shop_review_of_item ON shop_review (item_id, id, rating);
CREATE INDEX shop_review_of_user ON shop_review (user_id);

CREATE TABLE shop_aftersale (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE,
  order_id INTEGER NOT NULL REFERENCES shop_order (id) ON DELETE CASCADE,
  type TEXT NOT NULL,
  reason TEXT NOT NULL,
  description TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'pending',
  is_open INTEGER GENERATED ALWAYS AS (status IN ('pending', 'approved')),
  admin_remark TEXT NOT NULL DEFAULT '',
  createtime INTEGER NOT NULL
) STRICT;
CREATE INDEX shop_aftersale_of_user ON shop_aftersale (user_id, id);
CREATE INDEX shop_aftersale_of_order ON shop_aftersale (order_id);
