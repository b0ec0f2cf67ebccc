-- The database of an install from before the learning engine (migrations up to 030), as that server wrote it. Never edit it.
-- Left out for their bulk: the dictionary's rows, all articles but one, and all but one comment of what the sample learners did.

CREATE TABLE migration (name TEXT PRIMARY KEY) WITHOUT ROWID;
CREATE TABLE user (id INTEGER PRIMARY KEY AUTOINCREMENT, mobile TEXT UNIQUE, password TEXT, password_failures INTEGER NOT NULL DEFAULT 0, password_failed_at INTEGER NOT NULL DEFAULT 0, locked INTEGER NOT NULL DEFAULT 0, nickname TEXT NOT NULL, avatar TEXT NOT NULL DEFAULT '', bio TEXT NOT NULL DEFAULT '', learning_goal TEXT NOT NULL DEFAULT '', gender INTEGER NOT NULL DEFAULT 0, birthday TEXT NOT NULL DEFAULT '', createtime INTEGER NOT NULL, updatetime INTEGER NOT NULL) STRICT;
CREATE TABLE session (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, token_hash BLOB NOT NULL UNIQUE, login_type TEXT NOT NULL, device TEXT NOT NULL, ip TEXT NOT NULL, createtime INTEGER NOT NULL, seen_at INTEGER NOT NULL, end_reason TEXT) STRICT;
CREATE INDEX session_of_user ON session (user_id, id);
CREATE TABLE one_time_code (id INTEGER PRIMARY KEY AUTOINCREMENT, mobile TEXT NOT NULL, event TEXT NOT NULL, salt BLOB NOT NULL, code_hash BLOB NOT NULL, address TEXT NOT NULL, tries INTEGER NOT NULL DEFAULT 0, used INTEGER NOT NULL DEFAULT 0, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX one_time_code_of_mobile ON one_time_code (mobile, event, id);
CREATE INDEX one_time_code_by_time ON one_time_code (createtime);
CREATE TABLE third_account (provider TEXT NOT NULL, subject TEXT NOT NULL, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, createtime INTEGER NOT NULL, PRIMARY KEY (provider, subject), UNIQUE (user_id, provider)) STRICT, WITHOUT ROWID;
CREATE TABLE apple_challenge (id TEXT PRIMARY KEY, nonce TEXT NOT NULL, address TEXT NOT NULL, used INTEGER NOT NULL DEFAULT 0, createtime INTEGER NOT NULL) STRICT, WITHOUT ROWID;
CREATE INDEX apple_challenge_by_time ON apple_challenge (createtime);
CREATE TABLE attachment (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, path TEXT NOT NULL UNIQUE, kind TEXT NOT NULL, bytes INTEGER NOT NULL, width INTEGER NOT NULL DEFAULT 0, height INTEGER NOT NULL DEFAULT 0, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX attachment_of_user ON attachment (user_id, id);
CREATE TABLE receipt (user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, kind TEXT NOT NULL, client_token TEXT NOT NULL, body_hash BLOB NOT NULL, answer TEXT NOT NULL, createtime INTEGER NOT NULL, PRIMARY KEY (user_id, kind, client_token)) STRICT, WITHOUT ROWID;
CREATE TABLE notification (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, category TEXT NOT NULL, biz_type TEXT NOT NULL, title TEXT NOT NULL DEFAULT '', content TEXT NOT NULL, is_read INTEGER NOT NULL DEFAULT 0, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX notification_of_user ON notification (user_id, biz_type, id);
CREATE TABLE support_message (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, request_id TEXT NOT NULL, content TEXT NOT NULL, images TEXT NOT NULL DEFAULT '[]', auto_reply TEXT NOT NULL, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX support_message_of_user ON support_message (user_id, id);
CREATE TABLE support_reply (id INTEGER PRIMARY KEY AUTOINCREMENT, message_id INTEGER NOT NULL REFERENCES support_message (id) ON DELETE CASCADE, notification_id INTEGER NOT NULL, content TEXT NOT NULL, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX support_reply_of_message ON support_reply (message_id, id);
CREATE TABLE study_setting (user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE, daily_goal INTEGER NOT NULL, filter_mode INTEGER NOT NULL, sort_order TEXT NOT NULL, group_size INTEGER NOT NULL, auto_pronounce INTEGER NOT NULL, show_kana_stroke INTEGER NOT NULL) STRICT;
CREATE TABLE seen_guide (user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, guide TEXT NOT NULL, PRIMARY KEY (user_id, guide)) STRICT, WITHOUT ROWID;
CREATE TABLE study_event (id INTEGER PRIMARY KEY, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, day TEXT NOT NULL, kind TEXT NOT NULL, amount INTEGER NOT NULL, target_id INTEGER NOT NULL DEFAULT 0, workbook_id INTEGER NOT NULL DEFAULT 0) STRICT;
CREATE INDEX study_event_of_user ON study_event (user_id, kind, day, amount);
CREATE INDEX study_event_by_kind ON study_event (kind, day, user_id, amount);
CREATE TABLE sample_learner (user_id INTEGER PRIMARY KEY REFERENCES user (id) ON DELETE CASCADE, person_id INTEGER NOT NULL UNIQUE, practised_until TEXT NOT NULL, words_a_day INTEGER NOT NULL, points_a_day INTEGER NOT NULL, minutes_a_day INTEGER NOT NULL, active_percent INTEGER NOT NULL) STRICT;
CREATE TABLE usage_event (user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, event_id TEXT NOT NULL, event_name TEXT NOT NULL, occurred_at INTEGER NOT NULL, details TEXT NOT NULL, PRIMARY KEY (user_id, event_id)) STRICT, WITHOUT ROWID;
CREATE TABLE dictionary_file (digest TEXT NOT NULL) STRICT;
CREATE TABLE dictionary_entry (id INTEGER PRIMARY KEY, record TEXT NOT NULL, digest TEXT NOT NULL) STRICT;
CREATE TABLE dictionary_part (spot INTEGER PRIMARY KEY, entry_id INTEGER NOT NULL REFERENCES dictionary_entry (id) ON DELETE CASCADE, hit TEXT NOT NULL) STRICT;
CREATE INDEX dictionary_part_of_entry ON dictionary_part (entry_id, spot);
CREATE TABLE dictionary_key (language TEXT NOT NULL, text TEXT NOT NULL, kind INTEGER NOT NULL, spot INTEGER NOT NULL, PRIMARY KEY (language, text, kind, spot)) STRICT, WITHOUT ROWID;
CREATE TABLE dictionary_crowd (id INTEGER PRIMARY KEY, language TEXT NOT NULL, text TEXT NOT NULL, total INTEGER NOT NULL, exact INTEGER NOT NULL, spots BLOB NOT NULL, UNIQUE (language, text)) STRICT;
CREATE TABLE search_history (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, entry_id INTEGER NOT NULL, query TEXT NOT NULL, query_type TEXT NOT NULL, createtime INTEGER NOT NULL, UNIQUE (user_id, entry_id, query)) STRICT;
CREATE INDEX search_history_by_time ON search_history (createtime, entry_id);
CREATE TABLE favorite_folder (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, name TEXT NOT NULL, color TEXT NOT NULL, type TEXT NOT NULL, used_at INTEGER NOT NULL) STRICT;
CREATE INDEX favorite_folder_of_user ON favorite_folder (user_id, used_at);
CREATE TABLE favorite_word (id INTEGER PRIMARY KEY AUTOINCREMENT, folder_id INTEGER NOT NULL REFERENCES favorite_folder (id) ON DELETE CASCADE, entry_id INTEGER NOT NULL, UNIQUE (folder_id, entry_id)) STRICT;
CREATE INDEX favorite_word_of_entry ON favorite_word (entry_id, folder_id);
CREATE TABLE feedback (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, type TEXT NOT NULL, content TEXT NOT NULL, details TEXT NOT NULL, createtime INTEGER NOT NULL) STRICT;
CREATE TABLE report (id INTEGER PRIMARY KEY AUTOINCREMENT, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, target_type TEXT NOT NULL, target_id INTEGER NOT NULL, reason TEXT NOT NULL, createtime INTEGER NOT NULL, UNIQUE (user_id, target_type, target_id)) STRICT;
CREATE TABLE word_comment (id INTEGER PRIMARY KEY AUTOINCREMENT, entry_id INTEGER NOT NULL, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, parent_id INTEGER REFERENCES word_comment (id) ON DELETE CASCADE, reply_to_user_id INTEGER REFERENCES user (id) ON DELETE SET NULL, content TEXT NOT NULL, images TEXT NOT NULL, official INTEGER NOT NULL DEFAULT 0, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX word_comment_of_entry ON word_comment (entry_id, createtime) WHERE parent_id IS NULL;
CREATE INDEX word_comment_replies ON word_comment (parent_id, createtime);
CREATE TABLE pronunciation (id INTEGER PRIMARY KEY AUTOINCREMENT, entry_id INTEGER NOT NULL, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, attachment_id INTEGER UNIQUE REFERENCES attachment (id) ON DELETE CASCADE, audio_path TEXT NOT NULL, audit_status TEXT NOT NULL, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX pronunciation_of_entry ON pronunciation (entry_id, createtime);
CREATE TABLE word_comment_like (target_id INTEGER NOT NULL REFERENCES word_comment (id) ON DELETE CASCADE, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, PRIMARY KEY (target_id, user_id)) STRICT, WITHOUT ROWID;
CREATE TABLE pronunciation_like (target_id INTEGER NOT NULL REFERENCES pronunciation (id) ON DELETE CASCADE, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, PRIMARY KEY (target_id, user_id)) STRICT, WITHOUT ROWID;
CREATE TABLE article (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL UNIQUE, is_shown INTEGER NOT NULL, title TEXT NOT NULL, intro TEXT NOT NULL, author TEXT NOT NULL, level TEXT NOT NULL, category TEXT NOT NULL, cover TEXT NOT NULL, content TEXT NOT NULL, publish_time INTEGER NOT NULL, view_count INTEGER NOT NULL DEFAULT 0) STRICT;
CREATE TABLE article_comment (id INTEGER PRIMARY KEY AUTOINCREMENT, article_id INTEGER NOT NULL REFERENCES article (id) ON DELETE CASCADE, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, content TEXT NOT NULL, createtime INTEGER NOT NULL) STRICT;
CREATE INDEX article_comment_of_article ON article_comment (article_id, id);
CREATE TABLE article_like (target_id INTEGER NOT NULL REFERENCES article (id) ON DELETE CASCADE, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, PRIMARY KEY (target_id, user_id)) STRICT, WITHOUT ROWID;
CREATE TABLE article_favorite (target_id INTEGER NOT NULL REFERENCES article (id) ON DELETE CASCADE, user_id INTEGER NOT NULL REFERENCES user (id) ON DELETE CASCADE, PRIMARY KEY (target_id, user_id)) STRICT, WITHOUT ROWID;
CREATE TABLE app_update (version_code INTEGER PRIMARY KEY, version_name TEXT NOT NULL, release_notes TEXT NOT NULL, force_update INTEGER NOT NULL DEFAULT 0, path TEXT NOT NULL, bytes INTEGER NOT NULL, sha1 TEXT NOT NULL, createtime INTEGER NOT NULL) STRICT;

INSERT INTO migration VALUES
  ('001_accounts.sql'),
  ('002_third_accounts.sql'),
  ('003_attachments.sql'),
  ('004_receipts.sql'),
  ('005_support.sql'),
  ('006_study.sql'),
  ('007_analytics.sql'),
  ('020_dictionary.sql'),
  ('021_search_history.sql'),
  ('022_favorites.sql'),
  ('023_talk.sql'),
  ('024_articles.sql'),
  ('030_app_update.sql');

INSERT INTO user VALUES
  (1, NULL, NULL, 0, 0, 0, '早起的阿栗', '', '每天六点半背单词，背完才吃早饭。', '12月过N3', 2, '', 1762699472, 1762699472),
  (2, NULL, NULL, 0, 0, 0, '北海道未到达', '', '为了去富良野看薰衣草学日语，已经看了三年照片。', '能自己订民宿', 1, '', 1766673872, 1766673872),
  (3, NULL, NULL, 0, 0, 0, '五十音困难户', '', 'シ和ツ、ソ和ン，今天也在认脸。', '先把片假名认全', 2, '', 1795013072, 1795013072),
  (4, NULL, NULL, 0, 0, 0, '林老师在备课', '', '高中日语老师，偶尔来评论区答疑。说错了请直接指出来。', '让学生不再怕助词', 2, '', 1753368272, 1753368272),
  (5, NULL, NULL, 0, 0, 0, '居酒屋打工中', '', '在大阪留学，晚上端盘子，白天补敬语。', '听懂大将的关西话', 1, '', 1773499472, 1773499472),
  (6, NULL, NULL, 0, 0, 0, '喵星翻译官', '', '家有两只猫，都听得懂「ごはん」。', '看猫咪纪录片不用字幕', 2, '', 1777301072, 1777301072),
  (7, NULL, NULL, 0, 0, 0, '考研倒计时', '', '203日语，图书馆三楼靠窗。', '考研日语75分以上', 1, '', 1780584272, 1780584272),
  (8, NULL, NULL, 0, 0, 0, 'Mochi糯米糍', '', '吃货日语：先学会点菜，再学会写信。', '看懂手写菜单', 2, '', 1784126672, 1784126672),
  (9, NULL, NULL, 0, 0, 0, '退休学日语的老周', '', '六十三岁开始学，记性差一点，脸皮厚一点。', '带老伴去看一次红叶', 1, '', 1769697872, 1769697872),
  (10, NULL, NULL, 0, 0, 0, '高三7班小岩', '', '高考选日语，英语老师请原谅我。', '高考日语130分', 1, '', 1787150672, 1787150672),
  (11, NULL, NULL, 0, 0, 0, '雨天记得带伞', '', '下雨就想听日语广播，不下雨也听。', '听懂天气预报', 2, '', 1774449872, 1774449872),
  (12, NULL, NULL, 0, 0, 0, '程序员小谷', '', '在日企写代码，变量名比寒暄语简单。', '开会敢开口', 1, '', 1781189072, 1781189072),
  (13, NULL, NULL, 0, 0, 0, '东京晒太阳', '', '嫁到东京第五年，和邻居奶奶学会了不少课本上没有的话。', '家长会不再只会点头', 2, '', 1758984272, 1758984272),
  (14, NULL, NULL, 0, 0, 0, '跟读三百遍', '', '读到嘴酸，就是快学会了。', '改掉平板音', 1, '', 1779201872, 1779201872),
  (15, NULL, NULL, 0, 0, 0, '小满不满', '', '学了忘，忘了学，脸上笑嘻嘻。', '每天十个词，不多也不少', 0, '', 1793371472, 1793371472),
  (16, NULL, NULL, 0, 0, 0, '一颗柚子', '', '美术生，靠画画记汉字。', '去京都看展', 2, '', 1788619472, 1788619472),
  (17, NULL, NULL, 0, 0, 0, 'Varnelo 编辑部', '', '写词条、改词条，也回答大家的问题。', '', 0, '', 1751640272, 1751640272),
  (18, '13800000001', 'scrypt$16384$8$5$6Y5qQ3QjMYbHs2K2++gD+g==$JvXTkbepcJDZfVE5ZHaz0QiHqZHfqyH1ufMbJEBAkAY=', 0, 0, 0, '小林', '', '每天十个词', 'N3', 2, '', 1798296273, 1798296273),
  (19, '13800000002', NULL, 0, 0, 0, '学友953532', '', '', '', 0, '', 1798296273, 1798296273);

INSERT INTO session VALUES
  (1, 18, X'BD288A1E905DC508D0F6D8A6AC03B4D115F88EF883D7B44E7A984FCA51CFA792', 'mobile', '未知设备', '127.0.0.1', 1798296273, 1798296273, 'password'),
  (2, 19, X'80D50E266078CCC83EDE654EE9DBD5455AED99BCF333E9AA9BD08A1A39AB65CE', 'mobile', '未知设备', '127.0.0.1', 1798296273, 1798296273, NULL),
  (3, 18, X'920BE4A14A0ECA81ADF269CA0C90669CCA0CE8D0A94E63473B0CEE1F6429DD53', 'password', '未知设备', '127.0.0.1', 1798296273, 1798296273, NULL);

INSERT INTO one_time_code VALUES
  (1, '13800000001', 'mobilelogin', X'9575C214BAC790B6B19F5972407F935B', X'3BFEBAEA39406C4F5952A56F2F7348DBEF3FBB7AEA937030AB14FF6382B9BF3D', '127.0.0.1', 0, 1, 1798296273),
  (2, '13800000002', 'mobilelogin', X'B8ED331D46D1E74BF15183F080887597', X'533DF19E70A773941203E6A44EE9B68C263EC4DBA02BAD27BF9DCAD7CB3616FE', '127.0.0.1', 0, 1, 1798296273),
  (3, '13800000001', 'resetpwd', X'DD355618BB00D8E3FF8C914E0F3BB25C', X'51A14B4A2C537143386A6B2603FE34C070E8FD3DC8EB3736F9B29A97BCDEE048', '127.0.0.1', 0, 1, 1798296273);

INSERT INTO attachment VALUES
  (1, 18, '/uploads/20261226/1421f54fcb2efba1d1de912378a70fd3.mp3', 'audio', 2304, 0, 0, 1798296273);

INSERT INTO study_setting VALUES
  (18, 30, 0, 'asc', 20, 1, 1);

INSERT INTO sample_learner VALUES
  (1, 1, '2026-12-26', 3, 14, 24, 74),
  (2, 2, '2026-12-26', 3, 12, 20, 54),
  (3, 3, '2026-12-26', 4, 10, 15, 71),
  (4, 4, '2026-12-26', 3, 14, 15, 66),
  (5, 5, '2026-12-26', 5, 17, 22, 61),
  (6, 6, '2026-12-26', 4, 16, 23, 78),
  (7, 7, '2026-12-26', 5, 25, 50, 96),
  (8, 8, '2026-12-26', 4, 12, 18, 56),
  (9, 9, '2026-12-26', 1, 14, 26, 96),
  (10, 10, '2026-12-26', 6, 25, 43, 91),
  (11, 11, '2026-12-26', 5, 17, 39, 58),
  (12, 12, '2026-12-26', 8, 12, 19, 37),
  (13, 13, '2026-12-26', 6, 15, 17, 29),
  (14, 14, '2026-12-26', 3, 20, 45, 77),
  (15, 15, '2026-12-26', 5, 13, 18, 72),
  (16, 16, '2026-12-26', 5, 15, 22, 61),
  (17, 17, '2026-12-26', 0, 0, 0, 0);

INSERT INTO dictionary_file VALUES
  ('c07a1809950f5d33');

INSERT INTO search_history VALUES
  (1, 18, 542, '', 'jp', 1798296273);

INSERT INTO favorite_folder VALUES
  (1, 18, '我的收藏', '#16a34a', 'builtin', 1798296273),
  (2, 18, '易混的词', '#16a34a', 'custom', 1798296273);

INSERT INTO favorite_word VALUES
  (1, 1, 948),
  (2, 1, 1766),
  (3, 2, 542);

INSERT INTO word_comment VALUES
  (1, 588, 8, NULL, NULL, '“我在学习”是「勉強しています」，不是「勉強します」。后面那个是“我要学习了”，说完通常开始玩手机。', '[]', 0, 1785336272),
  (153, 542, 18, NULL, NULL, '和ひらく怎么区分？', '[]', 0, 1798296273),
  (154, 542, 19, 153, 18, '门自己开了就用あく。', '[]', 0, 1798296273);

INSERT INTO pronunciation VALUES
  (53, 948, 18, 1, '/uploads/20261226/1421f54fcb2efba1d1de912378a70fd3.mp3', 'approved', 1798296273);

INSERT INTO word_comment_like VALUES
  (153, 19);

INSERT INTO article VALUES
  (27, 'lost-wallet', 1, '钱包丢了：去失物招领处', '钱包不见了，先别急着难过。说清楚它的样子，它也许正在等你。', 'Varnelo 编辑部', '实用', '出行', '/static/articles/travel.png', '<p lang="ja"><ruby>私<rt>わたし</rt></ruby>「すみません、<ruby>電車<rt>でんしゃ</rt></ruby>に<ruby>財布<rt>さいふ</rt></ruby>を<ruby>忘<rt>わす</rt></ruby>れました。」</p>
<p lang="ja"><ruby>駅員<rt>えきいん</rt></ruby>「どんな<ruby>財布<rt>さいふ</rt></ruby>ですか。」</p>
<p lang="ja"><ruby>私<rt>わたし</rt></ruby>「<ruby>黒<rt>くろ</rt></ruby>くて、<ruby>二<rt>ふた</rt></ruby>つ<ruby>折<rt>お</rt></ruby>りの<ruby>財布<rt>さいふ</rt></ruby>です。<ruby>中<rt>なか</rt></ruby>に<ruby>学生証<rt>がくせいしょう</rt></ruby>が<ruby>入<rt>はい</rt></ruby>っています。」</p>
<p lang="ja"><ruby>駅員<rt>えきいん</rt></ruby>「<ruby>何時<rt>なんじ</rt></ruby>ごろの<ruby>電車<rt>でんしゃ</rt></ruby>ですか。」</p>
<p lang="ja"><ruby>私<rt>わたし</rt></ruby>「<ruby>三時半<rt>さんじはん</rt></ruby>ごろです。<ruby>前<rt>まえ</rt></ruby>から<ruby>二両目<rt>にりょうめ</rt></ruby>に<ruby>乗<rt>の</rt></ruby>っていました。」</p>
<p>“不好意思，我把钱包忘在电车上了。”“什么样的钱包？”“黑色的，对折的，里面有学生证。”“大概几点的车？”“三点半左右，我坐在从前面数第二节车厢。”</p>
<h3>忘在哪里，用哪个词</h3>
<p>知道忘在什么地方，用<span lang="ja">「<ruby>忘<rt>わす</rt></ruby>れる」</span>；不知道掉在哪里，用<span lang="ja">「<ruby>落<rt>お</rt></ruby>とす」</span>或<span lang="ja">「なくす」</span>。车站的失物招领处叫<span lang="ja">「お<ruby>忘<rt>わす</rt></ruby>れ<ruby>物取扱所<rt>ものとりあつかいじょ</rt></ruby>」</span>；丢在街上，就去<span lang="ja">「<ruby>交番<rt>こうばん</rt></ruby>」</span>（派出所）填一张<span lang="ja">「<ruby>遺失届<rt>いしつとどけ</rt></ruby>」</span>。里面有银行卡的话，先打电话停卡。</p>
<h3>记住这几个词</h3>
<ul>
<li><span lang="ja"><ruby>財布<rt>さいふ</rt></ruby></span> 钱包</li>
<li><span lang="ja"><ruby>二<rt>ふた</rt></ruby>つ<ruby>折<rt>お</rt></ruby>り</span> 对折</li>
<li><span lang="ja"><ruby>交番<rt>こうばん</rt></ruby></span> 派出所，岗亭</li>
</ul>', 1797177600, 64);

INSERT INTO article_comment VALUES
  (1, 27, 18, '读完了，很有用。', 1798296273);

INSERT INTO article_favorite VALUES
  (27, 18);

DELETE FROM sqlite_sequence;
INSERT INTO sqlite_sequence VALUES
  ('user', 19),
  ('article', 49),
  ('word_comment', 154),
  ('pronunciation', 53),
  ('one_time_code', 3),
  ('session', 3),
  ('favorite_folder', 2),
  ('favorite_word', 3),
  ('search_history', 1),
  ('attachment', 1),
  ('article_comment', 1);
