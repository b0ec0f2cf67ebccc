-- By this the books are found that a learner sees beside their own. Without it, everybody's private ones would be read for every list.
CREATE INDEX workbook_public ON workbook (is_public) WHERE is_public = 1;
