-- For requests to delete an account: the learner has changed their mind, or asked anew.
ALTER TABLE feedback ADD COLUMN closed INTEGER NOT NULL DEFAULT 0;
